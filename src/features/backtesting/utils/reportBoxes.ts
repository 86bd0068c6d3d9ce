/*
 * Turns the figures of a backtest into titled groups of labelled texts, each with a tone for its
 * colour. A fixed table names the figures and the rule for each tone, and one mapping applies it
 * to the results, so a new figure needs only a row in the table.
 */
import {
  BACKTEST_FIGURES,
  type BacktestFigures,
  type FigureName,
} from '@/features/metrics/utils/backtestFigures'
import { figureText } from './figureText'

type Tone = 'good' | 'bad' | undefined

export function toneBySign(value: number): Tone {
  if (value === 0) return undefined
  return value > 0 ? 'good' : 'bad'
}

const always = (tone: Tone) => () => tone

/**
 * Each tone rule gets the raw number, not its text. Profit Factor breaks even at 1, so 1 is taken
 * off first: 0.8 gives -0.2 and is bad, 1 has no tone.
 */
const BOXES: {
  title: string
  figures: [label: string, figure: FigureName, tone: (value: number) => Tone][]
}[] = [
  {
    title: 'Performance',
    figures: [
      ['Net Profit', 'netProfit', toneBySign],
      ['Net %', 'totalReturn', toneBySign],
      ['Max Drawdown', 'maxDrawdown', always('bad')],
    ],
  },
  {
    title: 'Trading Stats',
    figures: [
      ['Total Trades', 'totalTrades', always(undefined)],
      ['Win Rate', 'winRate', toneBySign],
      ['Profit Factor', 'profitFactor', (value) => toneBySign(value - 1)],
    ],
  },
  {
    title: 'Trade Analysis',
    figures: [
      ['Avg Win', 'pnlWinAverage', always('good')],
      ['Avg Loss', 'pnlLossAverage', always('bad')],
      ['Expectancy', 'expectancy', toneBySign],
    ],
  },
]

/** The summary of a report: figures in groups, coloured where they are good or bad news. */
export const reportBoxes = (results: BacktestFigures) =>
  BOXES.map(({ title, figures }) => ({
    title,
    figures: figures.map(([label, figure, toneOf]) => {
      // A null figure still gets its box, but no tone, because the rules accept only numbers.
      const value = results[figure]
      return {
        label,
        value: figureText(value, BACKTEST_FIGURES[figure].format),
        tone: value === null ? undefined : toneOf(value),
      }
    }),
  }))
