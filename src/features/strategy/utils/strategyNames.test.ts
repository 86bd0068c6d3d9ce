import { describe, expect, it } from 'vitest'
import type { StrategyIndicator, StrategyRecord } from '@/core/types/strategies'
import {
  ensureUniqueStrategyName,
  generateConfigBasedName,
  strategyConfigFingerprint,
} from './strategyNames'

const average = (name: string, period: unknown): StrategyIndicator => ({
  name,
  parameters: { period },
})
const using = (...indicators: StrategyIndicator[]) => ({ parameters: { indicators } })
const rsi = using(average('rsi', 14))
const stored = (name: string, fields: StrategyRecord = rsi): StrategyRecord => ({
  id: name,
  name,
  ...fields,
})

it.each([
  ['Golden Cross 50/200 SMA', [average('sma', 50), average('SMA', '200')]],
  ['Golden Cross 50/200 SMA/EMA', [average('sma', 50), average('ema', 200)]],
  ['SMA 20/20 Cross', [average('sma', 20), average('sma', 20)]],
  ['SMA/EMA 10/200 Cross', [average('sma', 10), average('sma', 50), average('ema', 200)]],
  ['SMA 20 + SMA', [average('sma', 20), average('sma', 0)]],
  [
    'ATR 14 + Bollinger Bands + MACD',
    [{ name: 'atr', period: 14 }, average('bbands', 20), { name: 'macd' }, average('rsi', 14)],
  ],
  ['RSI', [{ name: 'rsi', parameters: { period: 0, slow_period: 9 } }]],
  ['Custom Strategy', []],
])('names "%s" after its indicators', (name, indicators) => {
  expect(generateConfigBasedName(using(...indicators))).toBe(name)
})

describe('a name', () => {
  const other = using(average('atr', 7))

  it.each<[string, string, StrategyRecord[], string]>([
    ['is kept while free', ' Trend ', [stored('Trends')], 'Trend'],
    ['is compared without case and spacing', 'my  TREND', [stored(' My trend', other)], 'RSI 14'],
    ['gets a number for the same strategy', 'Trend', [stored('trend')], 'Trend (1)'],
    ['gets the next free number', 'Trend', [stored('Trend'), stored('trend (1)')], 'Trend (2)'],
    ['says what the strategy does', 'Trend', [stored('Trend', other)], 'RSI 14'],
    ['is numbered when that is taken', 'A', [stored('A', other), stored('RSI 14')], 'RSI 14 (1)'],
    ['is made up when none is given', '', [], 'RSI 14'],
  ])('%s', (_, requested, existing, name) => {
    expect(ensureUniqueStrategyName(requested, rsi, existing)).toMatchObject({
      name,
      renamed: name !== requested.trim() && requested !== '',
    })
  })

  it('stays with the strategy that is edited, and is never taken by a ready one', () => {
    const edited = { ...stored('Trend'), id: undefined, strategy_id: 7 }
    const ready = [{ isTemplate: true }, { isRegistry: true }, { user_id: 'system' }]
    const existing = [edited, ...ready.map((mark) => ({ ...stored('Trend'), ...mark }))]
    expect(ensureUniqueStrategyName('Trend', rsi, existing, 7).renamed).toBe(false)
    expect(ensureUniqueStrategyName('Trend', rsi, existing).renamed).toBe(true)
  })

  it('ends in digits of the clock once all numbers are taken', () => {
    const numbered = Array.from({ length: 99 }, (_, index) => stored(`Trend (${index + 1})`))
    const { name } = ensureUniqueStrategyName('Trend', rsi, [stored('Trend'), ...numbered])
    expect(name).toMatch(/^Trend \(\d{4}\)$/)
  })
})

it('knows strategies that trade alike, however their rules are stored', () => {
  const entry = { action: 'BUY', logic: 'close  > 1 ' } as const
  const exit = { action: 'SELL', logic: 'close < 1' } as const
  const separate = { parameters: { entry_conditions: [entry], exit_conditions: [exit] } }
  const mixed = {
    parameters: {
      combo_logic: 'AND',
      conditions: [
        { type: 'entry', action: 'BUY', logic: 'close > 1' },
        { type: 'exit', ...exit },
      ],
    },
  } satisfies StrategyRecord
  expect(strategyConfigFingerprint(separate)).toBe(strategyConfigFingerprint(mixed))
  const swapped = { parameters: { entry_conditions: [exit], exit_conditions: [entry] } }
  expect(strategyConfigFingerprint(separate)).not.toBe(strategyConfigFingerprint(swapped))
})
