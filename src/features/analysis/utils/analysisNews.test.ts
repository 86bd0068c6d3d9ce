/*
 * Feeds raw news replies to the reader and checks the tags, the fallbacks and the empty result.
 */
import { expect, it } from 'vitest'
import { readAnalysisNews } from './analysisNews'

it('reads articles from either place in the reply, with something to show for each', () => {
  // The high impact comes from "war" within "Software": words match inside others, and high
  // outranks the medium "stock".
  const article = { title: 'Software stocks rise', source: { name: 'Desk' }, url: 'javascript:0' }
  expect(readAnalysisNews({ data: { articles: [article] } })).toMatchObject([
    { sentiment: 'positive', impactLevel: 'high', source: 'Desk', url: '#' },
  ])
  expect(readAnalysisNews({ articles: [{}] })).toMatchObject([
    {
      title: 'Market Update',
      summary: 'No description available',
      source: 'Financial News',
      sentiment: 'neutral',
      impactLevel: 'low',
      relatedInstruments: ['EUR', 'USD'],
    },
  ])
  // A reply without articles gives an empty list, not an error.
  expect(readAnalysisNews({ status: 'success' })).toEqual([])
})
