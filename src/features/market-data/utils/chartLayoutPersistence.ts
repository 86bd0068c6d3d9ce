/*
 * Saves the drawings and indicators of a chart in browser storage, one entry per user, pair and
 * timeframe, and reads them back. Content passes through the same sanitizers in both directions,
 * so damaged entries are repaired or dropped and screen state isn't stored. Changes are collected
 * per storage key in `pendingSaves` and written after a short delay or by a flush. `knownVersions`
 * remembers the time stamp of the layout last loaded or saved here, which is how a save by another
 * tab is noticed.
 */
import type {
  ChartLayout,
  DrawingAnchor,
  IndicatorConfig,
  StoredDrawing,
} from '@/core/types/chartLayout'
import { createLogger } from '@/core/utils/logger'
import { toNumber } from '@/core/utils/numbers'
import { DEFAULT_INSTRUMENT } from '@/core/utils/pairs'
import { isRecord } from '@/core/utils/records'
import { savedStorage } from '@/core/utils/storage'

export type UserId = string | number | null | undefined

/** Whose chart it is, and which one. */
export interface LayoutOwner {
  userId: UserId
  instrument: string
  timeframe: string
}

type LayoutContent = Pick<ChartLayout, 'drawings' | 'indicators'>

const STORAGE_PREFIX = 'chartLayout'
/**
 * An entry with any other version is treated as if nothing were stored.
 */
const VERSION = 1
const SAVE_DELAY_MS = 200
/** More than anybody can tell apart; what holds more is damaged. */
const MOST_INDICATORS = 50

const log = createLogger('chartLayoutPersistence')
/**
 * Each key has its own timer, so changes to one chart don't put off the save of another.
 */
const pendingSaves = new Map<string, { timer: ReturnType<typeof setTimeout>; save: () => void }>()
/** When each layout was saved that this tab knows. */
const knownVersions = new Map<string, string>()

/**
 * User 42 with 'EUR/USD' and 'H1' gives 'chartLayout_42_EUR_USD_H1'. User 0 stays '0', while null,
 * undefined and an empty string become 'anonymous'.
 */
export function getChartLayoutStorageKey({ userId, instrument, timeframe }: LayoutOwner): string {
  const user = String(userId ?? '') || 'anonymous'
  const pair = instrument.replaceAll('/', '_') || DEFAULT_INSTRUMENT
  return [STORAGE_PREFIX, user, pair, timeframe || 'H1'].join('_')
}

export function loadChartLayout(owner: LayoutOwner): ChartLayout | null {
  const layout = readLayout(owner)
  if (layout) knownVersions.set(getChartLayoutStorageKey(owner), layout.updatedAt)
  // Daily charts were once saved under either of two names.
  return layout ?? (owner.timeframe === 'D1' ? readLayout({ ...owner, timeframe: 'D' }) : null)
}

/** The layout as another tab has saved it since; null while this tab knows the newest one. */
export function loadForeignChartLayout(owner: LayoutOwner): ChartLayout | null {
  const key = getChartLayoutStorageKey(owner)
  // While a save of this tab is pending, its own changes take precedence and the stored entry
  // isn't looked at.
  const layout = pendingSaves.has(key) ? null : readLayout(owner)
  // Loading through `loadChartLayout` records the new time stamp, so the same foreign save isn't
  // reported again.
  return layout && layout.updatedAt !== knownVersions.get(key) ? loadChartLayout(owner) : null
}

function readLayout(owner: LayoutOwner): ChartLayout | null {
  const stored = savedStorage.read(getChartLayoutStorageKey(owner), isRecord)
  if (stored?.version !== VERSION) return null
  return {
    drawings: listOf(stored.drawings, sanitizeDrawing),
    indicators: readIndicators(stored.indicators),
    updatedAt: typeof stored.updatedAt === 'string' ? stored.updatedAt : new Date().toISOString(),
  }
}

function readIndicators(list: unknown): IndicatorConfig[] {
  const configs = listOf(list, sanitizeIndicator)
  // For a repeated id the last config wins, but it keeps the place of the first. The cut below
  // then keeps the 50 at the end.
  const byId = new Map(configs.map((config) => [config.id, config]))
  return [...byId.values()].slice(-MOST_INDICATORS)
}

export function saveChartLayout(owner: LayoutOwner, content: LayoutContent): void {
  const key = getChartLayoutStorageKey(owner)
  const updatedAt = new Date().toISOString()
  // Marks this save as known, or `loadForeignChartLayout` would take it for another tab's.
  knownVersions.set(key, updatedAt)
  const isSaved = savedStorage.write(key, {
    version: VERSION,
    drawings: listOf(content.drawings, sanitizeDrawing),
    indicators: listOf(content.indicators, sanitizeIndicator),
    updatedAt,
  })
  if (!isSaved) log.warning('Failed to save layout')
}

/** Saves once after a run of changes. */
export function scheduleSaveChartLayout(
  owner: LayoutOwner,
  content: LayoutContent,
  delayMs = SAVE_DELAY_MS,
): void {
  const key = getChartLayoutStorageKey(owner)
  // Holds on to `content` without copying it, so later changes to the same object are saved too.
  // The owner is fixed here, so a switch to another chart doesn't redirect the save.
  const save = () => {
    // Removed first, so that a flush after the timer has fired finds nothing to write.
    pendingSaves.delete(key)
    saveChartLayout(owner, content)
  }
  clearTimeout(pendingSaves.get(key)?.timer)
  pendingSaves.set(key, { timer: setTimeout(save, delayMs), save })
}

/**
 * Saves at once what is still to be saved. Without a change there is nothing to write: another tab
 * may have saved the same chart since.
 */
export function flushScheduledChartLayoutSave(owner: LayoutOwner): void {
  const pending = pendingSaves.get(getChartLayoutStorageKey(owner))
  // Without this the timer would write the same layout a second time.
  clearTimeout(pending?.timer)
  pending?.save()
}

/**
 * Anything but an array gives an empty list, and entries that the sanitizer rejects are left out.
 */
function listOf<T>(list: unknown, sanitize: (entry: unknown) => T | null): T[] {
  return Array.isArray(list) ? list.map(sanitize).filter((entry) => entry !== null) : []
}

/**
 * Builds the drawing anew from known fields, so others are lost. A missing `visible` counts as
 * visible, and no drawing comes back selected.
 */
function sanitizeDrawing(drawing: unknown): StoredDrawing | null {
  if (!isRecord(drawing)) return null
  const { id, type, emoji } = drawing
  const start = sanitizeAnchor(drawing.start, type === 'text')
  const end = sanitizeAnchor(drawing.end, false)
  if (typeof id !== 'string' || typeof type !== 'string' || !start || !end) return null
  return {
    id,
    type,
    start,
    end,
    visible: drawing.visible !== false,
    selected: false,
    ...(typeof emoji === 'string' && emoji !== '' && { emoji }),
  }
}

function sanitizeAnchor(anchor: unknown, keepsText: boolean): DrawingAnchor | null {
  if (!isRecord(anchor)) return null
  const time = toNumber(anchor.time)
  const price = toNumber(anchor.price)
  if (time === null || price === null) return null
  // The text is kept at the start of a text drawing; everything else on `point` is left out.
  const text = keepsText && isRecord(anchor.point) ? anchor.point.text : null
  return { time, price, ...(typeof text === 'string' && text !== '' && { point: { text } }) }
}

/** Without its parameters an indicator can't be drawn; without its settings it has the usual look. */
function sanitizeIndicator(config: unknown): IndicatorConfig | null {
  if (!isRecord(config) || typeof config.id !== 'string') return null
  if (config.params !== undefined && !isListOfNumbers(config.params)) return null
  // Copied, because the deletions below would otherwise strip the caller's own indicator of its
  // data while it is on screen.
  const stored: Record<string, unknown> = { ...config }
  for (const field of ['calculatedData', 'series', 'data']) delete stored[field]
  if (!isRecord(stored.settings)) delete stored.settings
  return stored as IndicatorConfig
}

/**
 * An empty list passes. Number strings pass too and are stored as they are, since this checks the
 * entries without converting them.
 */
function isListOfNumbers(value: unknown): boolean {
  return Array.isArray(value) && value.every((entry) => toNumber(entry) !== null)
}
