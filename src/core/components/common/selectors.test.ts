/*
 * Mounts the pair and timeframe selectors and checks what they show for a value and what they emit
 * on a choice. The value belongs to the parent, whose part the tests play with `setProps`.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import PairSelector from './PairSelector.vue'
import TimeframeSelector from './TimeframeSelector.vue'

it('shows a pair in either notation and reports a choice once, with a slash', async () => {
  const selector = mount(PairSelector, { props: { value: 'GBP_USD' } })
  const list = selector.element as HTMLSelectElement
  expect(list.value).toBe('GBP/USD')
  await selector.get('select').setValue('USD/JPY')
  // The outer list holds the events, each inner one its arguments, so a second report would fail
  // here.
  expect(selector.emitted('change')).toEqual([['USD/JPY']])

  await selector.setProps({ value: '' })
  expect(list.value).toBe('EUR/USD')
  await selector.setProps({ value: 'EUR_CHF' })
  // A pair that isn't on the list leaves nothing selected, unlike an empty value, which shows
  // EUR/USD.
  expect(list.selectedIndex).toBe(-1)
})

it('marks a timeframe button only once the parent has taken the choice over', async () => {
  const selector = mount(TimeframeSelector, { props: { value: 'H1' } })
  const marked = () => selector.get('[aria-pressed=true]').text()
  const press = (text: string) =>
    selector
      .findAll('button')
      .find((button) => button.text() === text)!
      .trigger('click')

  await press('1H')
  // H1 is already the value, so pressing its button is no change.
  expect(selector.emitted()).not.toHaveProperty('change')
  await press('4H')
  expect(selector.emitted()).toMatchObject({
    input: [['H4']],
    change: [['H4']],
    'update:value': [['H4']],
  })
  // The choice has been reported, but the value is still H1.
  expect(marked()).toBe('1H')
  await selector.setProps({ value: 'H4' })
  expect(marked()).toBe('4H')
})

it('reports a timeframe picked from the list once', async () => {
  // `D1` isn't among the default timeframes, so this also needs the given list to be used.
  const timeframes = [
    { value: 'D1', label: 'Daily' },
    { value: 'H4', label: '4 Hours' },
  ]
  const selector = mount(TimeframeSelector, {
    props: { value: 'D1', variant: 'dropdown', label: 'Briefing timeframe', timeframes },
  })
  expect(selector.get('label').text()).toBe('Briefing timeframe')
  await selector.get('select').setValue('H4')
  expect(selector.emitted('change')).toEqual([['H4']])
  expect(selector.emitted('input')).toEqual([['H4']])
})
