import type { IChartApi, SeriesOptionsCommon } from 'lightweight-charts'
import { createLogger } from '@/core/utils/logger'
import { availableIndicators } from './indicatorCatalogue'
import { SCALE_OPTIONS, type PriceScaleConfig } from './indicators/definition'

const log = createLogger('priceScales')

const indicators = availableIndicators.flatMap(({ items }) => items)

/** How each scale begins; `layOutScales` then gives those on show a band of their own. */
export const PRICE_SCALE_CONFIGS: Readonly<Record<string, PriceScaleConfig>> = {
  right: {
    id: 'right',
    options: {
      ...SCALE_OPTIONS,
      borderVisible: false,
      scaleMargins: { top: 0.1, bottom: 0.18 },
    },
  },
  ...Object.fromEntries(indicators.flatMap(({ scale }) => (scale ? [[scale.id, scale]] : []))),
}

/** The scale of an indicator, by its name or type; what is measured in prices is `right`. */
export function getPriceScaleId(nameOrType: string | null | undefined): string {
  if (!nameOrType) {
    log.warning(
      '⚠️ [Price Scale Config] getPriceScaleId called without a type, falling back to right',
    )
    return 'right'
  }
  const wanted = nameOrType.toLowerCase()
  const found = indicators.find(
    ({ name, scale }) => name.toLowerCase() === wanted || scale?.id === wanted,
  )
  return found?.scale?.id ?? 'right'
}

export function getPriceScaleConfig(scaleId: string): PriceScaleConfig['options'] | undefined {
  return PRICE_SCALE_CONFIGS[scaleId]?.options
}

/** Series options that hold a bounded scale at its full range, so that its levels stay in place. */
export function getRangeOptions(
  scaleId: string,
): Partial<Pick<SeriesOptionsCommon, 'autoscaleInfoProvider'>> {
  const priceRange = PRICE_SCALE_CONFIGS[scaleId]?.range
  return priceRange ? { autoscaleInfoProvider: () => ({ priceRange }) } : {}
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
