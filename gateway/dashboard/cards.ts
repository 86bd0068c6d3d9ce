/*
 * Works out what the dashboard's cards show from a broker account, hourly candles and scheduled
 * releases. Nothing is kept between calls. Figures without a source, such as accuracy, come from a
 * generator seeded with the gateway's seed, the instrument and the day, so they hold until
 * midnight UTC.
 */
import type { Account } from '../broker/account'
import { money, performanceOf } from '../broker/reports'
import type { createUserBroker } from '../broker/userBroker'
import type { ScheduledRelease } from '../calendar/schedule'
import type { GatewayContext } from '../context'
import { hash, randomFrom } from '../market/random'

const DAY_MS = 86_400_000
const HOURS_COMPARED = 24
const EVENTS_LISTED = 3

/**
 * Zero gets a plus sign: 0 with two decimals gives +0.00.
 */
const signed = (value: number, decimals: number) =>
  `${value < 0 ? '' : '+'}${value.toFixed(decimals)}`

/** What open trades and those closed today have brought. */
export function profitOfDay(account: Account, unrealized: number, now: number): number {
  // Midnight UTC: at 13:47 UTC this takes off 13 hours and 47 minutes.
  const today = now - (now % DAY_MS)
  return account.closed
    .filter(({ closed }) => closed >= today)
    .reduce((sum, { profit }) => sum + profit, unrealized)
}

export function accountCards(
  broker: ReturnType<typeof createUserBroker>,
  account: Account | undefined,
  now: number,
) {
  const figures = account && broker.figures(account, now)
  // Margin in use as a percentage of equity: 200 of 1000 gives 20, which is Medium below. Exactly
  // 15 is still Low and exactly 40 still Medium. Without an account everything stays at zero.
  const margin = figures ? (figures.margin / figures.equity) * 100 : 0
  const profit = account && figures ? profitOfDay(account, figures.unrealized, now) : 0
  return {
    risk_level: {
      level: margin > 40 ? 'High' : margin > 15 ? 'Medium' : 'Low',
      positions: account?.trades.length ?? 0,
      margin: `${margin.toFixed(1)}%`,
      status: 'healthy',
    },
    active_strategies: {
      count: 0,
      win_rate: `${Math.round(account ? performanceOf(account).win_rate * 100 : 0)}%`,
      pnl: `${profit < 0 ? '-' : ''}$${Math.abs(money(profit)).toFixed(2)}`,
      status: 'healthy',
    },
  }
}

export function marketCards({ market, seed, now }: GatewayContext, instrument: string) {
  const hours = market.candles(instrument, 'H1', HOURS_COMPARED)
  // From the first hour's open to the last one's close: 1.1000 to 1.1011 is 0.1 percent. Needs at
  // least one candle.
  const change = (hours.at(-1)!.close / hours[0]!.open - 1) * 100
  // Hours that end where they began don't count as rising, so they add to the bearish share. With
  // 10 of 24 rising, bullish is 42 and bearish 58.
  const rising = hours.filter(({ open, close }) => close > open).length
  const bullish = Math.round((rising / hours.length) * 100)

  const random = randomFrom(hash(seed, instrument, 'signals', Math.floor(now() / DAY_MS)))
  // The order of the draws matters: accuracy, trend, then signals. A new draw in between would
  // change those after it.
  const accuracy = Math.round(62 + random() * 24)
  // Size of the move regardless of direction. A change of 0.5 gives a confidence of 80, and from
  // 0.75 on it stays at 95.
  const strength = Math.abs(change)
  return {
    signal_quality: { accuracy, trend: `${signed(random() * 6 - 3, 1)}%`, status: 'healthy' },
    market_sentiment: {
      score: bullish,
      bullish,
      bearish: 100 - bullish,
      trend: `${signed(change, 2)}%`,
      sentiment: strength < 0.1 ? 'neutral' : change > 0 ? 'bullish' : 'bearish',
      confidence: Math.round(50 + Math.min(45, strength * 60)),
      status: 'healthy',
    },
    signal_strength: {
      strength: strength < 0.2 ? 'Weak' : strength < 0.6 ? 'Moderate' : 'Strong',
      accuracy: `${accuracy}%`,
      signals: Math.round(2 + random() * 10),
      status: 'healthy',
    },
  }
}

/**
 * The totals count all releases, the list only those still to come. It takes the first three as
 * given, so `releases` must be in order of time.
 */
export function eventsCard(releases: ScheduledRelease[], now: number) {
  return {
    total: releases.length,
    high_impact: releases.filter(({ release }) => release.impact === 'High').length,
    events: releases
      .filter(({ time }) => time > now)
      .slice(0, EVENTS_LISTED)
      .map(({ release, time }) => ({
        id: `${release.country}-${time}`,
        title: release.name,
        country: release.country,
        currency: release.currency,
        date: new Date(time).toISOString(),
        time: new Date(time).toISOString(),
        impact: release.impact.toUpperCase(),
        actual: null,
        forecast: null,
        previous: null,
        description: release.description,
      })),
    status: 'healthy',
  }
}
