/*
 * Sums up an account's closed trades since a given start as key figures and a daily curve. The
 * history holds profits but no past balances, so the curve is worked out backwards from today's
 * balance, and the Sharpe ratio and the drawdown per day are then read from that curve. The code
 * relies on closed trades being sorted from new to old.
 */
import type { Account } from '../broker/account'
import { money, performanceOf } from '../broker/reports'
import { profitOfDay } from '../dashboard/cards'

const DAY_MS = 86_400_000
const TRADING_DAYS = 252
const DAYS: Record<string, number> = { d: 1, w: 7, m: 30, y: 365 }

const dayOf = (time: number) => Math.floor(time / DAY_MS) * DAY_MS

/** "30d", "1w", "3m", "1y"; anything else has no limit. */
export function startOfPeriod(period: string | undefined, now: number): number {
  // "2w" gives now minus 14 days; a month counts as 30 days. Text that doesn't match leaves unit
  // undefined and gives 0, the start of Unix time.
  const [, count, unit] = /^(\d+)([dwmy])$/.exec(period ?? '') ?? []
  return unit ? now - Number(count) * DAYS[unit]! * DAY_MS : 0
}

/** The balance at the end of each day, back from the one that the account has now. */
function curveOf({ closed, balance }: Pick<Account, 'closed' | 'balance'>, now: number) {
  const first = closed.at(-1)
  if (!first) return []
  const points: { day: number; balance: number }[] = []
  let later = 0
  let index = 0
  // With a balance of 1050, a profit of 30 today and 20 yesterday, the points are 1000, 1020 and
  // 1050. Going one day past the oldest trade adds the balance before it.
  for (let day = dayOf(now); day >= dayOf(first.closed) - DAY_MS; day -= DAY_MS) {
    for (; closed[index] && closed[index]!.closed >= day + DAY_MS; index++) {
      later += closed[index]!.profit
    }
    points.unshift({ day, balance: balance - later })
  }
  return points
}

/** Of the daily returns, for a year. */
function sharpeOf(curve: { balance: number }[]): number {
  // Because of the slice, curve[index] is the day before the balance at hand.
  const returns = curve.slice(1).map(({ balance }, index) => balance / curve[index]!.balance - 1)
  const mean = returns.reduce((sum, value) => sum + value, 0) / returns.length
  const variance = returns.reduce((sum, value) => sum + (value - mean) ** 2, 0) / returns.length
  // An empty curve makes the variance NaN, which fails the comparison and gives 0.
  return variance > 0 ? money((mean / Math.sqrt(variance)) * Math.sqrt(TRADING_DAYS)) : 0
}

/** How the account has done since `start`. Shares are in percent. */
export function portfolioOf(account: Account, start: number, now: number) {
  const { balance } = account
  const closed = account.closed.filter((trade) => trade.closed >= start)
  // The balance stays the current one while the history is cut to the period.
  const { total_trades, profit_factor, ...shares } = performanceOf({ ...account, closed })
  const total = closed.reduce((sum, { profit }) => sum + profit, 0)
  const curve = curveOf({ closed, balance }, now)
  let peak = 0
  return {
    total_trades,
    win_rate: money(shares.win_rate * 100),
    today_pnl: money(profitOfDay(account, 0, now)),
    total_pnl: money(total),
    avg_trade: money(total_trades > 0 ? total / total_trades : 0),
    sharpe_ratio: sharpeOf(curve),
    max_drawdown: money(shares.max_drawdown * 100),
    profit_factor,
    equity_curve: curve.map((point) => {
      // Needs the points from old to new; a balance of 950 after a peak of 1000 is a drawdown of
      // 5.
      peak = Math.max(peak, point.balance)
      return {
        timestamp: new Date(point.day).toISOString(),
        equity: money(point.balance),
        balance: money(point.balance),
        drawdown: money((1 - point.balance / peak) * 100),
      }
    }),
  }
}
