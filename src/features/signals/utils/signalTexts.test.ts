/*
 * Pins the texts of a signal at the borders where their wording changes. Ages are measured against
 * one fixed `now`, so the real clock plays no part.
 */
import { expect, it } from 'vitest'
import {
  ageText,
  confidenceLevel,
  describeConfidence,
  shortAgeText,
  signalPriceText,
} from './signalTexts'

/**
 * Local time, as the formatted dates are local too; month 2 is March.
 */
const now = new Date(2024, 2, 12, 14, 7)
const before = (seconds: number) => new Date(now.getTime() - seconds * 1000).toISOString()
const DAY = 86_400

// The first row lies 30 seconds ahead and still reads as now. At one full day the long text counts
// days while the short one turns to the date.
it.each([
  [before(-30), 'Just now', 'now'],
  [before(59), 'Just now', 'now'],
  [before(3599), '59m ago', '59m'],
  [before(3600), '1h ago', '1h'],
  [before(DAY - 60), '23h ago', '23h'],
  [before(DAY), '1d ago', 'Mar 11'],
  [before(7 * DAY), 'Mar 5, 02:07 PM', 'Mar 5'],
  ['yesterday', 'yesterday', 'N/A'],
  ['', 'N/A', 'N/A'],
])('tells the age of %s', (time, long, short) => {
  expect(ageText(time, now)).toBe(long)
  expect(shortAgeText(time, now)).toBe(short)
})

it('judges a confidence by its exact value and shows it rounded', () => {
  // 79.5 is shown as 80% yet stays below the border of 80.
  expect(describeConfidence(79.5)).toBe(
    'Confidence: 80% - Medium confidence - Moderate signal reliability',
  )
  expect([80, 60, 59.9].map(confidenceLevel)).toEqual(['high', 'medium', 'low'])
  expect(signalPriceText(1.0855, 'EUR_USD')).toBe('1.08550')
  expect(signalPriceText(151.2, 'USD/JPY')).toBe('151.200')
  expect(signalPriceText(0, 'EUR_USD')).toBe('N/A')
})
