/*
 * Pins down the wording of ages, regimes and zones, including what stands in for missing values.
 */
import { expect, it } from 'vitest'
import { briefingAge, regimeLabel, zoneTexts } from './briefingTexts'
import { readChartBriefing } from './chartBriefing'

// A time in the future counts as 0m, and whole hours lose their decimal.
it.each([
  [-2, '0m'],
  [59, '59m'],
  [60, '1h'],
  [90, '1.5h'],
  [4320, '72h'],
])('writes an age of %d minutes as %s', (minutes, text) => {
  const time = '2026-03-02T10:00:00Z'
  expect(briefingAge(time, Date.parse(time) + minutes * 60_000)).toBe(text)
  expect(briefingAge('soon', 0)).toBe('')
})

it('names a regime as the gateway or the models word it', () => {
  expect(['trending_up', 'BULL', ''].map(regimeLabel)).toEqual(['Trending Up', 'BULL', '—'])
})

// A low bound alone is enough for a band, so its hint goes unused; without bounds the hint is
// shown.
it.each([
  [{}, [null, null, null, 'None']],
  [
    { entry_zone: { low: 151.2, hint: 'unused' }, target_zone: { price: 152, label: '2 × ATR' } },
    ['151.200 to —', null, '152.000 · 2 × ATR', 'None'],
  ],
  [
    { entry_zone: { hint: 'Wait' }, invalidation_zone: { hint: 'A close below' } },
    ['Wait', 'A close below', null, 'None'],
  ],
])('describes the zones of %j', (annotations, values) => {
  // Goes through the real reader, so the raw field names of the annotations are tested too.
  const { zones } = readChartBriefing({ chart_annotations: annotations })
  expect(zoneTexts(zones, 'USD_JPY').map(({ value }) => value)).toEqual(values)
})
