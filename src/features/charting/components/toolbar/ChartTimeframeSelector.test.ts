/*
 * Checks the timeframe buttons from both sides: the labels they show and the codes they send. The
 * mark follows the timeframe passed in, not the last button pressed.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import ChartTimeframeSelector from './ChartTimeframeSelector.vue'

function show(props: { currentTimeframe: string; availableTimeframesInput?: string[] }) {
  const row = mount(ChartTimeframeSelector, { props })
  return {
    labels: () => row.findAll('button').map((button) => button.text()),
    marked: () => row.findAll('.active').map((button) => button.text()),
    press: (label: string) =>
      row
        .findAll('button')
        .find((button) => button.text() === label)!
        .trigger('click'),
    sent: () => row.emitted('timeframe-selected')?.flat() ?? [],
  }
}

it('sends the code of another timeframe and marks only what the chart shows', async () => {
  const { labels, marked, press, sent } = show({ currentTimeframe: 'H1' })
  expect(labels()).toEqual(['1m', '5m', '15m', '30m', '1h', '4h', '1d'])
  // The chart already shows H1, so this press sends nothing; the next two send H4 and D.
  await press('1h')
  await press('4h')
  await press('1d')
  expect(sent()).toEqual(['H4', 'D'])
  expect(marked()).toEqual(['1h'])
})

// D and D1 both mean the daily button, while a code without a button, or in lower case, marks
// nothing.
it.each([
  ['D', ['1d']],
  ['D1', ['1d']],
  ['W', []],
  ['h1', []],
])('marks for %s %j', (currentTimeframe, marks) => {
  expect(show({ currentTimeframe }).marked()).toEqual(marks)
})

it('offers the known labels of the host in his order', () => {
  // There is no button for 2h, so it is left out and the other two keep their order.
  const availableTimeframesInput = ['4h', '2h', '1h']
  expect(show({ currentTimeframe: 'M5', availableTimeframesInput }).labels()).toEqual(['4h', '1h'])
})
