/*
 * Reads an assistant's reply for two things: a patch to the strategy and a pointer to the
 * optimiser. Tagged blocks are cut out of the text, parsed as JSON and checked for shape before
 * they leave as typed objects; what can't be used comes back as undefined. The tag definitions
 * used for reading are also listed in REVIEW_TAGS, so reading and display share one description.
 * Two small helpers turn a patch and its verdict into short texts.
 */
import type {
  StrategyCondition,
  StrategyIndicator,
  StrategyParameters,
} from '@/core/types/strategies'
import { isRecord } from '@/core/utils/records'
import { readJsonObject } from '@/features/assistant/utils/jsonObject'
import { taggedBlock, type ReplyTag } from '@/features/assistant/utils/replyTags'

/** What the assistant wants changed in a strategy. Only what it names is touched. */
export interface StrategyPatch {
  name?: string
  description?: string
  type?: string
  /** What it thinks of the run: "promising", "needs_work", "not_viable", … */
  verdict?: string
  parameters: StrategyParameters
}

/** The way to the optimiser, where tweaks by hand lead no further. */
export interface OptimizerNavigation {
  strategy_id?: string
  reason: string
}

/**
 * Unlike the optimiser's tag, this one also lists the end of the text as a close, so a patch whose
 * closing tag is absent can still be read.
 */
const PATCH: ReplyTag = {
  name: 'STRATEGY_PATCH',
  closedBy: ['slash', 'same', 'end of text'],
  anyCase: true,
  shownAs: 'nothing',
}
const OPTIMIZER: ReplyTag = {
  name: 'NAVIGATE_OPTIMIZER',
  closedBy: ['slash', 'same'],
  anyCase: true,
  shownAs: 'nothing',
}
export const REVIEW_TAGS: readonly ReplyTag[] = [
  PATCH,
  OPTIMIZER,
  { name: 'EXPRESSION', anyCase: true, shownAs: 'code' },
  { name: 'INDICATORS', anyCase: true, shownAs: { pill: 'Indicator list included in Apply' } },
]

/**
 * These names are picked up when a reply puts the settings at the top level instead of under
 * parameters. Other top-level names don't get into the parameters that way.
 */
const PATCH_FIELDS = [
  'indicators',
  'conditions',
  'entry_conditions',
  'exit_conditions',
  'combo_logic',
  'exit_strategy',
  'risk_management',
]

export const hasPatchMarker = (text: string) => /STRATEGY_PATCH/i.test(text)

/** The patch in a reply, between its tags or, where the reply speaks of one, anywhere in it. */
export function getStrategyPatch(text: string): StrategyPatch | undefined {
  const block = taggedBlock(text, PATCH)
  const patch = block === undefined ? undefined : normalizePatch(readJsonObject(block))
  // A usable tagged patch ends the search here, and so does a text without any of these hints. The
  // word "apply" alone is enough to go on to the looser search.
  if (patch || !/STRATEGY_PATCH|suggested improved strategy|apply/i.test(text)) return patch
  // Takes what follows the opening tag, line breaks included, or the whole text when there is no
  // such tag. Starting after the tag keeps braces in the prose before it out of the JSON search.
  const [, afterTag = text] = /\[STRATEGY_PATCH\]([^]*)/i.exec(text) ?? []
  return text.includes('{') ? normalizePatch(readJsonObject(afterTag)) : undefined
}

function normalizePatch(value: unknown): StrategyPatch | undefined {
  if (!isRecord(value)) return undefined
  const parameters =
    value.parameters ??
    Object.fromEntries(Object.entries(value).filter(([name]) => PATCH_FIELDS.includes(name)))
  if (!isRecord(parameters)) return undefined
  const { indicators, conditions, entry_conditions, risk_management } = parameters
  // One of three lists or a risk record has to be there, otherwise any JSON object in a reply
  // could pass for a patch. An empty list is enough; combo_logic or exit_conditions alone is not.
  const isPatch =
    [indicators, conditions, entry_conditions].some(Array.isArray) || isRecord(risk_management)
  if (!isPatch) return undefined
  // Empty texts and values of other types become undefined, so they read as not named by the
  // patch.
  const textIn = (name: string) =>
    typeof value[name] === 'string' && value[name] ? value[name] : undefined
  return {
    name: textIn('name'),
    description: textIn('description'),
    type: textIn('type'),
    verdict: textIn('verdict'),
    parameters: withoutForeignEntries(parameters),
  }
}

/** Lists hold records alone from here on; what should be a list or a record and isn't, goes. */
function withoutForeignEntries(parameters: Record<string, unknown>): StrategyParameters {
  const lists = ['indicators', 'conditions', 'entry_conditions', 'exit_conditions']
  // flatMap removes one level of nesting: [[name, value]] keeps an entry and [] drops it. For
  // example, indicators given as a text disappears, while [record, 5] becomes [record]. Fields
  // outside these checks pass unchanged.
  const usable = Object.entries(parameters).flatMap(([name, value]) => {
    if (lists.includes(name)) return Array.isArray(value) ? [[name, value.filter(isRecord)]] : []
    return name === 'risk_management' && !isRecord(value) ? [] : [[name, value]]
  })
  return Object.fromEntries(usable) as StrategyParameters
}

/** Up to three short texts that tell what a patch is about. */
export function patchHighlights({ parameters }: StrategyPatch): string[] {
  const { indicators = [], conditions = [], entry_conditions, risk_management } = parameters
  // Separate entry conditions are preferred, even when that list is empty. Otherwise the entries
  // are picked out of the mixed list by their type.
  const entries = entry_conditions ?? conditions.filter(({ type }) => type === 'entry')
  return [
    indicators.map(({ name }: StrategyIndicator) => name).join(', '),
    entries.map(({ logic }: StrategyCondition) => logic)[0]?.slice(0, 48),
    risk_management?.stop_method,
  ].filter((text): text is string => typeof text === 'string' && text !== '')
}

const VERDICTS: Record<string, string> = {
  promising: 'Promising',
  not_viable: 'Not viable',
  needs_work: 'Needs work',
}

/**
 * Known verdicts match in any case, so "PROMISING" gives "Promising". An unknown one is shown as
 * it came, and an empty one as "Review".
 */
export const formatVerdict = (verdict = '') =>
  VERDICTS[verdict.toLowerCase()] ?? (verdict || 'Review')

export function getNavigateOptimizer(text: string): OptimizerNavigation | undefined {
  const block = taggedBlock(text, OPTIMIZER)
  if (block === undefined) return undefined
  const value = block.includes('{') ? readJsonObject(block) : undefined
  // The block may be plain prose instead of JSON. Then its first 180 characters, trimmed, serve as
  // the reason and no strategy id is given.
  if (!isRecord(value)) return { reason: block.trim().slice(0, 180) }
  const textIn = (name: string) => (typeof value[name] === 'string' ? value[name] : '')
  return {
    strategy_id: textIn('strategy_id') || undefined,
    reason: textIn('reason') || 'Use AI Optimization for a deeper search.',
  }
}
