/*
 * Clicks through the navigation strip and checks the events it emits, their order and their
 * values.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import ChartNavigationControls from './ChartNavigationControls.vue'

it('reports each button and sends whole slider values while they move', async () => {
  const strip = mount(ChartNavigationControls, { props: { barSpacing: 7.2 } })
  await strip.get('[title="Adjust Scale"]').trigger('click')
  expect(strip.emitted()).not.toHaveProperty('updateBarSpacing')
  // This round also clicks the scale button and so closes the slider that was opened above, which
  // is why it is opened again afterwards.
  for (const button of strip.findAll('button')) await button.trigger('click')
  await strip.get('[title="Adjust Scale"]').trigger('click')
  await strip.get('input').setValue('9')

  // Keeps the component's own events and drops native ones such as click, which are recorded too.
  const events = Object.entries(strip.emitted()).filter(([name]) => /^[nuz]/.test(name))
  expect(events).toEqual([
    ['zoomOut', [[]]],
    ['zoomIn', [[]]],
    ['navigatePrevious', [[]]],
    ['navigateToPresent', [[]]],
    ['navigateNext', [[]]],
    ['updateBarSpacing', [[9]]],
  ])
})
