/*
 * Drives the indicators panel against mocked requests, so that the tests see what the panel asks
 * for while they decide themselves what the chart shows. The shared list of active configurations
 * plays the chart: a toggle changes nothing in the panel until a test changes that list. The cases
 * cover adding, switching off, styling, the MACD dialog and where the focus goes after a removal.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { nextTick, shallowRef } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import { DEFAULT_MACD_SETTINGS } from '../../constants/macdDefaults'
import IndicatorsPanel from './IndicatorsPanel.vue'

const activeIndicatorConfigs = shallowRef<IndicatorConfig[]>([])
const requests = {
  activeIndicatorConfigs,
  handleIndicatorToggle: vi.fn<(config: IndicatorConfig) => void>(),
  handleIndicatorSettingsUpdate: vi.fn<(change: object) => void>(),
  handleRemoveIndicator: vi.fn<(config: IndicatorConfig) => void>(),
  handleClearAllIndicators: vi.fn(),
}
vi.mock('../../composables/useIndicatorRequests', () => ({ useIndicatorRequests: () => requests }))

function show(configs: IndicatorConfig[] = []) {
  activeIndicatorConfigs.value = configs
  const panel = mount(IndicatorsPanel, { props: { isVisible: true } })
  // Looks the row up anew at each call, by the start of its text, so a row rendered again is still
  // found.
  const rowOf = (name: string) => panel.findAll('.row').find((row) => row.text().startsWith(name))!
  return { panel, rowOf }
}

/**
 * Flattening drops the argument lists: each call passes one argument, so the result is the plain
 * list of what was sent.
 */
const toggled = () => requests.handleIndicatorToggle.mock.calls.flat()
const restyled = () => requests.handleIndicatorSettingsUpdate.mock.calls.flat()

beforeEach(() => vi.clearAllMocks())

it('adds an indicator of the catalogue or an average of any period', async () => {
  const { rowOf } = show()
  await rowOf('RSI').get('input').setValue(true)
  // Of these five only 50 and 20.5 lead to a request; an empty, zero or negative period sends
  // nothing.
  for (const period of ['50', '20.5', '', '0', '-3']) {
    await rowOf('SMA').get('input').setValue(period)
    await rowOf('SMA').get('form').trigger('submit')
  }
  expect(toggled()).toEqual([
    { id: 'rsi_14', name: 'RSI', params: [14], type: 'Oscillator' },
    { id: 'sma_50', name: 'SMA (50)', params: [50], type: 'Moving Average' },
    { id: 'sma_20.5', name: 'SMA (20.5)', params: [20.5], type: 'Moving Average' },
  ])
})

it('acts on the indicator that is active, whatever its parameters', async () => {
  const rsi = { id: 'rsi_21', params: [21] }
  const macd = { id: 'macd_5_35_5', params: [5, 35, 5], settings: { lineColor: '#ffffff' } }
  const { panel, rowOf } = show([rsi, macd])
  const box = rowOf('RSI').get('input')
  expect(box.element.checked).toBe(true)
  await box.setValue(false)
  expect(toggled()).toEqual([rsi])
  // The mocked request leaves the list alone, so the box has to return to checked although the
  // user has just cleared it.
  expect(box.element.checked, 'as long as the chart shows it').toBe(true)

  await rowOf('MACD').get('[title="MACD Settings"]').trigger('click')
  await panel.get('[role="dialog"] input[type="range"]').setValue('0.1')
  // The update carries merged settings: the line colour of the active configuration, the default
  // signal colour that it lacks, and the bar width just chosen.
  expect(restyled()).toEqual([
    {
      id: 'macd_5_35_5',
      settings: expect.objectContaining({
        lineColor: '#ffffff',
        signalColor: DEFAULT_MACD_SETTINGS.signalColor,
        barWidth: 0.1,
      }) as object,
    },
  ])
  expect(panel.find('[role="dialog"]').exists()).toBe(false)
})

it('closes the settings of a MACD that another chart has replaced', async () => {
  const { panel, rowOf } = show([{ id: 'macd_12_26_9' }])
  await rowOf('MACD').get('[title="MACD Settings"]').trigger('click')
  expect(panel.find('[role="dialog"]').exists()).toBe(true)
  // The id is the same but the object is new, and that alone must close the dialog.
  activeIndicatorConfigs.value = [{ id: 'macd_12_26_9' }]
  await nextTick()
  expect(panel.find('[role="dialog"]').exists()).toBe(false)
})

it('colours the first line of an indicator', async () => {
  const { panel } = show([{ id: 'ema_50' }, { id: 'macd_12_26_9' }])
  // One colour input per active indicator: the average stores its colour as color, the MACD as
  // lineColor.
  for (const input of panel.findAll('input[type="color"]')) await input.setValue('#ff0000')
  expect(restyled()).toEqual([
    { id: 'ema_50', settings: { color: '#ff0000' } },
    { id: 'macd_12_26_9', settings: { lineColor: '#ff0000' } },
  ])
})

it('keeps the focus in the panel when what was focused has gone', async () => {
  activeIndicatorConfigs.value = ['ema_9', 'ema_20', 'ema_50'].map((id) => ({ id }))
  // Here the request really removes the entry, so the focused button disappears as it would on a
  // chart.
  requests.handleRemoveIndicator.mockImplementation(({ id }) => {
    activeIndicatorConfigs.value = activeIndicatorConfigs.value.filter((config) => config.id !== id)
  })
  // Only elements attached to the document can take the focus.
  const panel = mount(IndicatorsPanel, { props: { isVisible: true }, attachTo: document.body })
  const focused = () => document.activeElement?.getAttribute('aria-label')
  // From 9, 20 and 50, removing 20 moves the focus on to 50. Removing 50, then the last in the
  // list, moves it back to 9, and with no entry left the panel itself takes it.
  for (const [id, next] of [
    ['ema_20', 'Remove ema_50'],
    ['ema_50', 'Remove ema_9'],
    ['ema_9', 'Indicators'],
  ]) {
    await panel.get(`[aria-label="Remove ${id}"]`).trigger('click')
    await flushPromises()
    expect(focused()).toBe(next)
  }
  panel.unmount()
})
