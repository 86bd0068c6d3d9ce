import { DEFAULT_INSTRUMENT, type InstrumentCode } from '@/core/utils/pairs'
import { isRecord } from '@/core/utils/records'
import { tabStorage } from '@/core/utils/storage'
import { isTimeframeCode, type TimeframeCode } from '@/core/utils/timeframes'

interface ChartChoice {
  instrument: InstrumentCode
  timeframe: TimeframeCode
}

/** What is on show until the user has chosen something. */
export const DEFAULT_CHART: ChartChoice = { instrument: DEFAULT_INSTRUMENT, timeframe: 'H1' }

const KEY = 'corvane_chart_on_show'

const isChoice = (value: unknown): value is ChartChoice =>
  isRecord(value) &&
  /^[A-Z]{3}_[A-Z]{3}$/.test(String(value.instrument)) &&
  isTimeframeCode(value.timeframe)

/** The pair and timeframe that a tab shows are there again after a reload. */
export const chartOnShow = {
  read: (): ChartChoice => tabStorage.read(KEY, isChoice) ?? DEFAULT_CHART,
  keep: ({ instrument, timeframe }: ChartChoice) =>
    tabStorage.write(KEY, { instrument, timeframe }),
}
