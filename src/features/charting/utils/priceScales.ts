import type { IChartApi, PriceScaleMargins, SeriesOptionsCommon } from 'lightweight-charts'
import { createLogger } from '@/core/utils/logger'
import {
  PRICE_SCALE_CONFIGS,
  type PriceScaleConfig,
  type PriceScaleId,
} from '../constants/priceScaleConfigs'

/** From top to bottom. */
const SCALES_BELOW_CANDLES = ['volume', 'macd', 'rsi', 'stoch'] as const

const log = createLogger('priceScales')

const scalesByName = new Map<string, PriceScaleId>([
  ['macd', 'macd'],
  ['rsi', 'rsi'],
  ['stochastic', 'stoch'],
  ['stoch', 'stoch'],
  ['volume', 'volume'],
])

/** The scale of an indicator, by its name or type; what is measured in prices is `right`. */
export function getPriceScaleId(nameOrType: string | null | undefined): PriceScaleId {
  if (!nameOrType) {
    log.warning(
      '⚠️ [Price Scale Config] getPriceScaleId called without a type, falling back to right',
    )
    return 'right'
  }
  return scalesByName.get(nameOrType.toLowerCase()) ?? 'right'
}

export function getPriceScaleConfig(scaleId: string): PriceScaleConfig['options'] | undefined {
  return configOf(scaleId)?.options
}

/** Series options that hold a bounded scale at its full range, so that its levels stay in place. */
export function getRangeOptions(
  scaleId: string,
): Partial<Pick<SeriesOptionsCommon, 'autoscaleInfoProvider'>> {
  const priceRange = configOf(scaleId)?.range
  return priceRange ? { autoscaleInfoProvider: () => ({ priceRange }) } : {}
}

function configOf(scaleId: string): PriceScaleConfig | undefined {
  return Object.values(PRICE_SCALE_CONFIGS).find(({ id }) => id === scaleId)
}

const GAP = 0.02
/** Left to the buttons and figures that float over the lower edge of a chart. */
const FLOOR = 0.08
const FIRST_SCALE_SHARE = 0.3
const NEXT_SCALE_SHARE = 0.1
const LARGEST_SHARE = 0.54

/**
 * The margins of every scale when these are shown below the candles. No two bands touch; their
 * order is always the same, whatever was shown first.
 */
export function stackPriceScales(
  shown: Iterable<PriceScaleId>,
): Map<PriceScaleId, PriceScaleMargins> {
  const { top, bottom } = PRICE_SCALE_CONFIGS.right.options.scaleMargins
  const ids = new Set(shown)
  const stacked = SCALES_BELOW_CANDLES.filter((id) => ids.has(id))
  const count = stacked.length
  if (count === 0) return new Map([['right', { top, bottom }]])

  const share = Math.min(FIRST_SCALE_SHARE + NEXT_SCALE_SHARE * (count - 1), LARGEST_SHARE)
  const step = (share - FLOOR) / count
  return new Map([
    ['right', { top, bottom: share }],
    ...stacked.map((id, i): [PriceScaleId, PriceScaleMargins] => [
      id,
      { top: 1 - share + GAP + i * step, bottom: FLOOR + (count - 1 - i) * step },
    ]),
  ])
}

/** Prepares the scales that a new chart already has; the others begin with their first series. */
export function initializePriceScales(chart: Pick<IChartApi, 'priceScale'>): void {
  try {
    const configs = Object.values(PRICE_SCALE_CONFIGS)
    log.info('🔍 [Price Scale Config] Starting price scale initialization')
    log.info(
      '🔍 [Price Scale Config] Available configurations:',
      configs.map(({ id }) => id),
    )
    for (const { id, options } of configs) {
      log.info(`🔍 [Price Scale Config] Processing ${id}:`, options)
      if (!hasPriceScale(chart, id)) {
        log.warning(
          `⚠️ [Price Scale Config] Price scale ${id} not found - it will be created when a series is added with this priceScaleId`,
        )
        continue
      }
      const scale = chart.priceScale(id)
      log.info(`🔍 [Price Scale Config] Found existing price scale: ${id}`, {
        current: scale.options(),
        next: options,
      })
      scale.applyOptions(options)
      log.info(`✅ [Price Scale Config] Applied options to ${id}:`, scale.options())
    }
    log.info('🔍 [Price Scale Config] Final price scale state:', describeScales(chart))
  } catch (error) {
    log.error('❌ [Price Scale Config] Error initializing price scales:', error)
  }
}

function describeScales(chart: Pick<IChartApi, 'priceScale'>) {
  const found = ['right', 'left', 'macd', 'volume', 'stoch', 'rsi'].filter((id) =>
    hasPriceScale(chart, id),
  )
  const scales = found.map((id) => {
    const { scaleMargins, visible, mode } = chart.priceScale(id).options()
    return { id, scaleMargins, visible, mode }
  })
  return { count: found.length, scales }
}

/** The kit hands out a handle for any id; one without a series behind it has no range to read. */
function hasPriceScale(chart: Pick<IChartApi, 'priceScale'>, id: string): boolean {
  try {
    chart.priceScale(id).getVisibleRange()
    return true
  } catch {
    return false
  }
}
