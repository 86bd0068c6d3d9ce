/*
 * Cuts a message into a flat list of parts in reading order. Tags are handled one at a time: text
 * outside a tag's blocks is passed on to the remaining tags, and what no tag claims is searched
 * for markup. A block's content isn't split again, so asterisks inside it stay as written.
 */
import { tagPattern, type ReplyTag } from './replyTags'

/** A stretch of a message, shown as text in its own look and never as markup. */
export interface MessagePart {
  look: 'plain' | 'bold' | 'code' | 'code-block' | 'pill'
  text: string
}

/**
 * Fences come first, so that their backticks aren't taken for inline code.
 */
const MARKUP = /```[a-z]*\n([^]*?)```|`([^`]+)`|\*\*([^*]+)\*\*/g

/** Splits a message into its formatted stretches: fenced blocks, `code`, **bold** and tagged blocks. */
export function messageParts(text: string, tags: readonly ReplyTag[] = []): MessagePart[] {
  const [tag, ...others] = tags
  if (!tag) return formattedParts(text)
  return splitAt(
    text,
    tagPattern(tag),
    (between) => messageParts(between, others),
    (content) => {
      if (tag.shownAs === 'nothing') return undefined
      if (tag.shownAs === 'code') return { look: 'code', text: content.trim() }
      return { look: 'pill', text: tag.shownAs.pill }
    },
  )
}

function formattedParts(text: string): MessagePart[] {
  return splitAt(
    text,
    MARKUP,
    (plain) => [{ look: 'plain', text: plain }],
    (content, [, block, code]) => ({
      look: block !== undefined ? 'code-block' : code !== undefined ? 'code' : 'bold',
      text: content,
    }),
  )
}

function splitAt(
  text: string,
  pattern: RegExp,
  toParts: (between: string) => MessagePart[],
  toPart: (content: string, match: RegExpExecArray) => MessagePart | undefined,
): MessagePart[] {
  const parts: MessagePart[] = []
  let end = 0
  for (const match of text.matchAll(pattern)) {
    if (match.index > end) parts.push(...toParts(text.slice(end, match.index)))
    // Compares with undefined because an empty block captures '', which is still its content.
    const content = match.slice(1).find((group) => group !== undefined) ?? ''
    const part = toPart(content, match)
    if (part) parts.push(part)
    // Moves on even when the part was dropped, which keeps a hidden block out of the plain text.
    end = match.index + match[0].length
  }
  if (end < text.length) parts.push(...toParts(text.slice(end)))
  return parts
}
