/*
 * Tests the toolbar as a component that reports choices and leaves the state to its host. Since no
 * test changes the props after mounting, chart type and theme must look the same after every
 * click.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import ChartToolbar from './ChartToolbar.vue'

it('offers the chart types, reports any choice and closes', async () => {
  const toolbar = mount(ChartToolbar, { props: { selectedChartType: 'line' } })
  const button = toolbar.get('[title="Chart Type"]')
  expect(button.text()).toBe('show_chart')

  for (const [index, type] of ['candle', 'line', 'bar'].entries()) {
    // Each choice closes the panel, so every round has to open it again.
    await button.trigger('click')
    // Still Line after another type was chosen, because the mark follows the prop.
    expect(toolbar.get('.choice.active').text()).toContain('Line')
    await toolbar.findAll('.choice')[index]!.trigger('click')
    expect(toolbar.emitted('chart-type-change')!.at(-1)).toEqual([type])
    expect(toolbar.find('.choice').exists()).toBe(false)
  }
  await button.trigger('click')
  await toolbar.get('[title="Close"]').trigger('click')
  expect(toolbar.find('.choice').exists()).toBe(false)
})

it('closes a panel at Escape and gives the focus back', async () => {
  const toolbar = mount(ChartToolbar, { attachTo: document.body })
  const button = toolbar.get<HTMLButtonElement>('[title="Chart Type"]')
  button.element.focus()
  await button.trigger('click')
  const choice = toolbar.get<HTMLButtonElement>('.choice')
  // The focus moves into the panel first; otherwise it would never have left the button and its
  // return would prove nothing.
  choice.element.focus()
  await choice.trigger('keydown', { key: 'Escape' })
  expect(toolbar.find('.choice').exists()).toBe(false)
  expect(document.activeElement).toBe(button.element)
})

it('leaves the theme to its host and marks no type that it does not know', async () => {
  const toolbar = mount(ChartToolbar, { props: { selectedChartType: 'area' } })
  // No entry matches area, so the button falls back to a help icon.
  expect(toolbar.get('[title="Chart Type"]').text()).toBe('help_outline')
  await toolbar.get('[title="Toggle theme"]').trigger('click')
  expect(toolbar.emitted()).toHaveProperty('toggle-theme')
  expect(toolbar.get('[title="Toggle theme"]').text()).toBe('dark_mode')
})
