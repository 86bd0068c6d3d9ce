/**
 * Rates a text by looking for words from lists that the caller supplies. The text is lower-cased
 * but the words are not, so the lists must be in lower case.
 */
export type NewsSentiment = 'positive' | 'negative' | 'neutral'
export type ImpactLevel = 'high' | 'medium' | 'low'

export interface TagWords {
  positive: readonly string[]
  negative: readonly string[]
  highImpact: readonly string[]
  mediumImpact: readonly string[]
}

/** The side with more of its words in the text; words count wherever they occur, and once each. */
export function sentimentOf(text: string, words: TagWords): NewsSentiment {
  const lowerCaseText = text.toLowerCase()
  const count = (list: readonly string[]) =>
    list.filter((word) => lowerCaseText.includes(word)).length
  // One positive word against two negative ones gives -1, hence negative. A tie is neutral, as is
  // a text without matches.
  const balance = count(words.positive) - count(words.negative)
  if (balance === 0) return 'neutral'
  return balance > 0 ? 'positive' : 'negative'
}

export function impactOf(text: string, words: TagWords): ImpactLevel {
  const lowerCaseText = text.toLowerCase()
  const hasAny = (list: readonly string[]) => list.some((word) => lowerCaseText.includes(word))
  // High is tested first, so it wins when words of both levels occur.
  if (hasAny(words.highImpact)) return 'high'
  return hasAny(words.mediumImpact) ? 'medium' : 'low'
}
