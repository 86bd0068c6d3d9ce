/*
 * Pins how gateway replies become briefings and what is then worked out from them. Replies pass
 * through readBriefingReply, while the later cases build a briefing straight from raw fields with
 * readChartBriefing and hand it to needsWriting or nearestLevelDistance. No clock is mocked,
 * because needsWriting takes the present time as an argument.
 */
import { expect, it } from 'vitest'
import {
  nearestLevelDistance,
  needsWriting,
  readBriefingReply,
  readChartBriefing,
} from './chartBriefing'

const HOUR_MS = 3_600_000

it('invents nothing for what a reply leaves out or garbles', () => {
  // The null display_snapshot is passed over for snapshot, the next candidate that is a record. A
  // strength of 0 has to stay 0, while 'n/a' becomes null.
  const { briefing } = readBriefingReply({
    display_snapshot: null,
    snapshot: {
      scenarios: 'none',
      deterministic_core: { market: { signal_strength: 0, last_close: 'n/a' }, key_levels: [null] },
    },
  })
  expect(briefing).toMatchObject({
    headline: '',
    bias: '',
    scenarios: [],
    levels: [],
    market: { strength: 0, sentiment: null, lastClose: null },
    zones: { entry: { low: null }, patternFocus: '' },
  })
  expect(readBriefingReply({}).briefing).toBeNull()
  expect(() => readBriefingReply('<html>')).toThrow()
  expect(() => readBriefingReply({ status: 'error' })).toThrow()
})

it.each([
  ['D1', 4 * HOUR_MS, { narrative: 'It rises.' }, false],
  ['D1', 4 * HOUR_MS + 1, { narrative: 'It rises.' }, true],
  ['H4', 3 * HOUR_MS, { narrative: 'It rises.' }, true],
  ['D1', 0, { narrative: ' ', bias_explanation: 'Trend' }, false],
  ['D1', 0, { headline: 'Figures only' }, true],
])('has a %s briefing of age %d with %j written anew: %s', (timeframe, age, words, expected) => {
  // A fixed moment in milliseconds, so that the age is exact: 4 hours still passes for D1, one
  // millisecond more doesn't.
  const written = 1_750_000_000_000
  const briefing = readChartBriefing({
    generated_at: new Date(written).toISOString(),
    llm_brief: words,
  })
  expect(needsWriting(briefing, timeframe, written + age)).toBe(expected)
})

it('measures to the levels that the price has not passed', () => {
  const { levels } = readChartBriefing({
    deterministic_core: {
      key_levels: [
        { type: 'support', price: 1.099 },
        { type: 'support', price: 1.106 },
        { type: 'Resistance', price: 1.11 },
        { type: 'pivot', price: 1.104 },
      ],
    },
  })
  // Support at 1.106 lies above 1.105, giving -0.001, and is filtered out; 1.105 - 1.099 leaves
  // 0.006.
  expect(nearestLevelDistance(levels, 1.105, 'support')).toBeCloseTo(0.006)
  expect(nearestLevelDistance(levels, 1.105, 'resistance')).toBeCloseTo(0.005)
  expect(nearestLevelDistance(levels, 1.2, 'resistance')).toBeNull()
})
