import type { Candles } from '@/core/types/candles'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import { indicatorLines, type IndicatorLine } from './indicatorCatalogue'
import { indicatorLook } from './indicatorLook'
import type { IndicatorLook } from './indicators/definition'

/** A series as it has to stand on the chart. */
export interface WantedSeries extends IndicatorLine {
  look: IndicatorLook
}

export interface SeriesChanges {
  removed: string[]
  added: WantedSeries[]
  /** The same values in another look. */
  restyled: WantedSeries[]
  refilled: WantedSeries[]
}

/** The candles that indicators are drawn over. */
export interface IndicatorBase {
  instrument: string
  candles: Candles
}

/**
 * Every series that these configurations draw, columns first, so that lines lie over them. The
 * values of an indicator are worked out once for each list of candles, however often its look or
 * the other indicators change.
 */
export function createSeriesPlanner() {
  let lines = new Map<string, IndicatorLine[]>()
  let linesOver: IndicatorBase['candles'] | undefined

  function linesOf(config: IndicatorConfig, candles: IndicatorBase['candles']): IndicatorLine[] {
    const key = JSON.stringify([config.id, config.params, candles.length])
    const found = lines.get(key) ?? indicatorLines(config, candles)
    lines.set(key, found)
    return found
  }

  return function wantedSeries(
    configs: readonly IndicatorConfig[],
    { instrument, candles }: IndicatorBase,
  ): WantedSeries[] {
    if (candles !== linesOver) lines = new Map()
    linesOver = candles
    const wanted = configs.flatMap((config) =>
      linesOf(config, candles).map((line) => ({
        ...line,
        look: indicatorLook(config, line, instrument),
      })),
    )
    const isColumns = ({ part }: IndicatorLine) => Number(part.kind === 'histogram')
    return wanted.sort((one, other) => isColumns(other) - isColumns(one))
  }
}

/** The fewest changes that turn what is drawn into what is wanted. */
export function compareSeries(
  drawn: ReadonlyMap<string, WantedSeries>,
  wanted: readonly WantedSeries[],
): SeriesChanges {
  const next = new Map(wanted.map((series) => [series.key, series]))
  const added = [...next.values()].filter(({ key }) => !drawn.has(key))
  const kept = [...next.values()].filter(({ key }) => drawn.has(key))
  return {
    removed: [...drawn.keys()].filter((key) => !next.has(key)),
    added,
    restyled: kept.filter(({ key, look }) => !isSameLook(look, drawn.get(key)!.look)),
    refilled: kept.filter(({ key, points }) => points !== drawn.get(key)!.points),
  }
}

function isSameLook(one: IndicatorLook, other: IndicatorLook): boolean {
  return JSON.stringify(one) === JSON.stringify(other)
}
