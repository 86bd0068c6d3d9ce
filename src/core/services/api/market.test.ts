/*
 * Checks what the market and analysis services send and how they read the replies. Each test runs
 * against `apiClient` with its requests answered from the shared variable `reply`, while `sent`
 * holds the requests for comparison. Tests that depend on the body set `reply` before they call
 * the service.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { analysisService } from './analysis'
import { answerRequests, type SentRequest } from './answerRequests.fixture'
import { apiClient } from './client'
import { marketService } from './market'

describe('market and analysis services', () => {
  let sent: SentRequest[]
  let reply: unknown

  beforeEach(() => {
    // The function reads `reply` when a request is answered, so a test can set it after this hook
    // has run. Passing the value itself would fix whatever it held before the test.
    sent = answerRequests(apiClient, () => reply)
  })

  it('asks for candles in the timeframe of the gateway', async () => {
    reply = { ohlc_data: { data: [{ close: '1.1' }] } }
    expect(await marketService.getCandles('EUR_USD', '1d', 300)).toEqual([{ close: '1.1' }])
    expect(sent).toMatchObject([
      {
        url: '/api/v1/analysis/unified/EUR_USD',
        body: { timeframe: 'D1', candles_required: 300, price: 'M' },
      },
    ])
  })

  it.each([null, {}, { ohlc_data: { data: 'none' } }])('finds no candles in %o', async (body) => {
    reply = body
    expect(await marketService.getCandles('EUR_USD', 'H1')).toEqual([])
  })

  it.each([
    [
      { bid_close: '1.08501', ask_close: '1.08515' },
      { bid: 1.08501, ask: 1.08515, price: 1.08501 },
    ],
    [
      { bid: 1.1, ask: 1.3, mid: '1.2' },
      { bid: 1.1, ask: 1.3, mid: 1.2, price: 1.2 },
    ],
    [{ close: 1.5 }, { bid: 1.5, ask: 1.5, mid: 1.5, price: 1.5 }],
  ])('reads the price of the newest row %o', async (row, price) => {
    // The first row, with a close of 9, is a decoy: a price of 9 would show that the wrong end of
    // the list was read.
    reply = { ohlc_data: { data: [{ close: 9 }, { time: 'T', ...row }] } }
    expect(await marketService.getLatestPrice('EUR_USD')).toEqual({
      instrument: 'EUR_USD',
      time: 'T',
      ...price,
    })
  })

  // Each case is a list of arguments, hence the extra brackets: [[]] calls the test with `rows` =
  // []. The empty bid must fail although the ask is a number.
  it.each([[[]], [[{ bid: '', ask: '1.1' }]], [[{ close: 'n/a' }]]])(
    'rather fails than invents a price from %o',
    async (rows) => {
      reply = { ohlc_data: { data: rows } }
      await expect(marketService.getLatestPrice('EUR_USD')).rejects.toThrow(/^UDS returned/)
    },
  )

  it('reads movers with and without an envelope', async () => {
    // The loop assigns the outer `reply` itself, so the requests are answered with each body in
    // turn.
    for (reply of [{ gainers: [1] }, { data: { gainers: [1] } }]) {
      expect(await marketService.getMarketMovers()).toEqual({ data: { gainers: [1], losers: [] } })
    }
  })

  it('leaves empty calendar filters out and sends an explicit no', async () => {
    await analysisService.getEconomicEvents({ limit: 200, days: 7, impact: '' })
    await analysisService.getUnifiedAnalysis('EUR_USD', { include_patterns: false })
    expect(sent).toMatchObject([
      { url: '/api/v1/public/economic-events?limit=200&days=7' },
      { body: { timeframe: 'H1', include_patterns: false, include_mtf: true } },
    ])
  })
})
