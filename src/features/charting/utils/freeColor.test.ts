/*
 * Adds averages one after another and checks each colour against those already in use.
 */
import { expect, it } from 'vitest'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import { withFreeColor } from './freeColor'
import { lookSettings } from './indicatorLook'

it('gives each new average a colour of its own, beginning with the usual blue', () => {
  const active: IndicatorConfig[] = [{ id: 'rsi_14' }]
  const add = (id: string) => active.push(withFreeColor({ id }, active))
  for (const period of [10, 20, 30, 40, 50, 60, 70, 80]) add(`ema_${period}`)
  const colors = active.slice(1).map((config) => lookSettings(config).color)
  expect(colors[0]).toBe('#2962FF')
  expect(new Set(colors).size).toBe(8)

  // Index 3 is the third average, since the RSI stands at 0; its colour becomes free for the next
  // one.
  active.splice(3, 1)
  add('sma_5')
  expect(lookSettings(active.at(-1)!).color).toBe(colors[2])
  // With all eight colours taken, one is used again.
  add('sma_6')
  expect(colors).toContain(lookSettings(active.at(-1)!).color)
})
