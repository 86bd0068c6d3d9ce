/*
 * Covers the two halves of the price strip: the menu that searches and picks a pair, and the quote
 * tiles that show prices and start a trade. The shared helper mounts the strip into the document,
 * which the checks on focus and on presses outside it depend on.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import PriceDisplayModule from './PriceDisplayModule.vue'

function show(props: object = {}) {
  const strip = mount(PriceDisplayModule, {
    props: { instrument: 'EUR_USD', ...props },
    attachTo: document.body,
  })
  const pairButton = strip.get('.pair')
  // Queried at each use, because the list changes with the search and disappears with the menu.
  const pairs = () => strip.findAll('.pairs button')
  return {
    strip,
    pairButton,
    pairs: () => pairs().map((pair) => pair.text()),
    choose: (name: string) =>
      pairs()
        .find((pair) => pair.text() === name)!
        .trigger('click'),
    search: (text: string) => strip.get('input').setValue(text),
    isOpen: () => strip.find('.menu').exists(),
  }
}

it('finds a pair by its name and reports only another one', async () => {
  const { strip, pairButton, pairs, choose, search, isOpen } = show()
  await pairButton.trigger('click')
  expect(pairs()).toHaveLength(10)
  expect(document.activeElement).toBe(strip.get('input').element)

  // Blanks around the text and its case are ignored, while the slash is matched: only pairs that
  // begin with EUR/ remain.
  await search(' eur/ ')
  expect(pairs()).toEqual(['EUR/USD', 'EUR/GBP', 'EUR/JPY'])
  // EUR/USD is already shown, so choosing it closes the menu without an event; the last check
  // therefore finds GBP_JPY alone.
  await choose('EUR/USD')
  expect(isOpen()).toBe(false)

  await pairButton.trigger('click')
  // All ten are back, so the former search text has not survived the closing.
  expect(pairs()).toHaveLength(10)
  await search('sek')
  expect(strip.text()).toContain('No matching pairs')
  await search('')
  await choose('GBP/JPY')
  expect(strip.emitted('pair-selected')).toEqual([['GBP_JPY']])
})

it('closes its menu at Escape and at a press anywhere else', async () => {
  const { strip, pairButton, isOpen } = show()
  await pairButton.trigger('click')
  await strip.get('input').trigger('keydown', { key: 'Escape' })
  expect(isOpen()).toBe(false)

  await pairButton.trigger('click')
  // A press on the strip's own button does not count as outside and leaves the menu open.
  await pairButton.trigger('mousedown')
  expect(isOpen()).toBe(true)
  document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  await strip.vm.$nextTick()
  expect(isOpen()).toBe(false)
})

it('sells at the bid and buys at the ask, where there is one', async () => {
  const { strip } = show({ askPrice: 1.0856, spread: 0.00012, priceDirection: -1 })
  const [sell, buy] = strip.findAll('.quote-tile')
  expect(sell!.text()).toContain('N/A')
  expect(buy!.get('.price').text()).toBe('1.08560')
  expect(buy!.get('.price').classes()).toContain('down')
  // A spread of 0.00012 is 1.2 pips for EUR/USD, where one pip is 0.0001.
  expect(strip.get('.spread').text()).toContain('1.2')
  // Without a bid there is nothing to sell at, so this click emits nothing and only BUY is
  // recorded.
  await sell!.trigger('click')
  await buy!.trigger('click')
  expect(strip.emitted('trade-side')).toEqual([['BUY']])
})

it('has no buttons to trade with where nobody answers them', async () => {
  const { strip } = show({ bidPrice: 1.0855, askPrice: 1.0856, canTrade: false })
  // Only the button for the pair remains; the quotes are still shown, but not as buttons.
  expect(strip.findAll('button')).toHaveLength(1)
  const bid = strip.get('.quote-tile')
  expect(bid.text()).toBe('1.08550Bid · Sell')
  expect(strip.get('.spread').text(), 'an unknown one').toBe('—Spread')
  await bid.trigger('click')
  expect(strip.emitted()).not.toHaveProperty('trade-side')
})
