/*
 * Covers the way from a raw reply to what is shown: finding the words in the body, taking tagged
 * blocks out, and splitting the rest into formatted parts.
 */
import { expect, it } from 'vitest'
import { messageParts } from './messageParts'
import { taggedBlock, type ReplyTag } from './replyTags'
import { replyText } from './replyText'

it.each([
  [{ response: { response: 'inner', message: 'other' } }, 'inner'],
  [{ response: { message: 'inner' } }, 'inner'],
  [{ response: 'flat' }, 'flat'],
  [{ response: { answer: 1 } }, '{"answer":1}'],
  [{ message: 'beside' }, undefined],
  ['bare', undefined],
  [null, undefined],
])('finds the answer in %j', (body, text) => {
  expect(replyText(body)).toBe(text)
})

/**
 * The endings are tried in this order. 'end of text' has to come last, because it matches after
 * any opening tag and would swallow the text behind a closed block.
 */
const patch: ReplyTag = {
  name: 'PATCH',
  closedBy: ['slash', 'same', 'end of text'],
  anyCase: true,
  shownAs: 'nothing',
}

it.each([
  ['a [PATCH]{1}[/PATCH] b [PATCH]{2}[/PATCH]', '{1}', ['a ', ' b ']],
  ['a [patch]{1}[PATCH] b', '{1}', ['a ', ' b']],
  ['a [PATCH]{1} b', '{1} b', ['a ']],
  ['a [OTHER]{1}[OTHER]', undefined, ['a [OTHER]{1}[OTHER]']],
])('takes the block out of %j', (text, block, shown) => {
  // Only the first block is returned, although messageParts hides them all.
  expect(taggedBlock(text, patch)).toBe(block)
  expect(messageParts(text, [patch]).map((part) => part.text)).toEqual(shown)
})

it('formats a reply without ever reading it as markup', () => {
  const tags: ReplyTag[] = [
    { name: 'EXPRESSION', shownAs: 'code' },
    { name: 'INDICATORS', shownAs: { pill: 'List' } },
  ]
  // Tags are split off before the markup is read. The list between the INDICATORS tags gives way
  // to its pill, and <b> stays plain text.
  const text =
    '**Try** `x`:\n[EXPRESSION]a < b[EXPRESSION]<b>[INDICATORS][1]\n[INDICATORS]```json\n{}\n```'
  expect(messageParts(text, tags)).toEqual([
    { look: 'bold', text: 'Try' },
    { look: 'plain', text: ' ' },
    { look: 'code', text: 'x' },
    { look: 'plain', text: ':\n' },
    { look: 'code', text: 'a < b' },
    { look: 'plain', text: '<b>' },
    { look: 'pill', text: 'List' },
    { look: 'code-block', text: '{}\n' },
  ])
})
