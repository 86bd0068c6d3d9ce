/*
 * Checks how buildTraderBrief fills a brief from partial articles: which text becomes the summary,
 * what stands in when there is too little text, and which currencies are kept.
 */
import { expect, it } from 'vitest'
import { buildTraderBrief } from './newsBrief'

it('reads weight, bias and currencies from the tags of an article that says little', () => {
  expect(
    buildTraderBrief({
      title: ' <b>Euro</b>\n jumps ',
      description: 'Yes',
      sentiment: 'positive',
      impactLevel: 'high',
      relatedInstruments: ['EUR/USD'],
      source: { name: 'Desk' },
    }),
  ).toMatchObject({
    title: 'Euro jumps',
    summary: 'High market relevance for EUR/USD, with a constructive bias for open FX exposure.',
    whyItMatters:
      'High-impact print with bullish bias for EUR/USD. Expect faster moves and wider spreads around the release window.',
    hasThinSummary: true,
    sourceName: 'Desk',
  })
})

// Markup is stripped before the length is measured, so 40 characters inside a paragraph tag count
// as exactly 40.
it('uses a summary of its own from 40 characters on, without markup', () => {
  const sentence = 'x'.repeat(40)
  const brief = buildTraderBrief({ description: `<p>${sentence}</p>`, summary: 'other' })
  expect(brief).toMatchObject({ title: 'Untitled headline', summary: sentence, impact: 'medium' })
  // One character fewer, 39, is already thin.
  expect(buildTraderBrief({ description: sentence.slice(1) }).hasThinSummary).toBe(true)
  expect(buildTraderBrief({ description: '', summary: sentence }).summary).toBe(sentence)
  // A description of bare markup is still a non-empty string, so it is chosen over the other
  // summary and then cleans down to nothing.
  expect(buildTraderBrief({ description: '<p></p>', summary: sentence }).summary).toBe(
    'Moderate market relevance for the pair, with a mixed near-term bias for open FX exposure.',
  )
})

it('names each currency once, in order, up to six', () => {
  const currenciesOf = (relatedInstruments: string[], currency?: string) =>
    buildTraderBrief({ relatedInstruments, currency }).currencies
  // BTCUSD has no separator, so it stays one six-letter code and drops out.
  expect(currenciesOf(['EUR/USD', 'USD', 'XAU_USD', 'BTCUSD'], 'jpy')).toEqual([
    'EUR',
    'USD',
    'XAU',
    'JPY',
  ])
  // Eight distinct codes go in here, and the last two are cut.
  expect(currenciesOf(['EUR_USD', 'GBP_JPY', 'AUD_CAD', 'NZD_CHF'])).toHaveLength(6)
})
