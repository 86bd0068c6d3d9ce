/*
 * Checks which replies are let through when they overtake each other, are cancelled or outlive
 * their session.
 */
import { expect, it } from 'vitest'
import { endSession } from '@/core/session'
import { ReplyOrder } from './replyOrder'

it('takes replies in the order of their requests, until they are cancelled or the user leaves', () => {
  const replies = new ReplyOrder()
  const [first, second, third] = [replies.begin(), replies.begin(), replies.begin()]
  expect(first()).toBe(true)
  expect(third()).toBe(true)
  // The third reply was taken before it, and 2 is lower than 3.
  expect(second()).toBe(false)

  const cancelled = replies.begin()
  replies.cancel()
  expect(cancelled()).toBe(false)

  const formerUsers = replies.begin()
  endSession()
  expect(formerUsers()).toBe(false)
  // Neither `cancel` nor a new session blocks requests begun afterwards.
  expect(replies.begin()()).toBe(true)
})
