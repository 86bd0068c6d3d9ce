/**
 * Replies hand over something usable between tags: `[EXPRESSION]…[EXPRESSION]`. Each chat says which
 * tags it knows, how they close and what the reader sees in their place.
 */
export interface ReplyTag {
  name: string
  /** The same tag again unless it says otherwise. The first that is found closes the block. */
  closedBy?: readonly ('same' | 'slash' | 'end of text')[]
  /** Recognises the tag in any letter case. */
  anyCase?: boolean
  /** A text stands for the block; without a word the block disappears. */
  shownAs: 'code' | 'nothing' | { pill: string }
}

/** Matches a block with its tags; what is between them is in the first group that took part. */
export function tagPattern({ name, closedBy = ['same'], anyCase }: ReplyTag): RegExp {
  const endings = {
    same: `([^]*?)\\[${name}\\]`,
    slash: `([^]*?)\\[/${name}\\]`,
    'end of text': '([^]*)$',
  }
  const blocks = closedBy.map((ending) => endings[ending]).join('|')
  return new RegExp(`\\[${name}\\](?:${blocks})`, anyCase ? 'gi' : 'g')
}

/** What the first block of a tag holds. */
export function taggedBlock(text: string, tag: ReplyTag): string | undefined {
  const [match] = text.matchAll(tagPattern(tag))
  return match?.slice(1).find((content) => content !== undefined)
}

export function withoutCodeFence(text: string): string {
  return text
    .trim()
    .replace(/^```\w*\s*/, '')
    .replace(/```$/, '')
    .trim()
}

/** JSON as assistants write it, with commas before a closing bracket. Throws like `JSON.parse`. */
export function parseLenientJson(text: string): unknown {
  return JSON.parse(text.replace(/,(?=\s*[\]}])/g, ''))
}
