import { handOnChart, type Place } from './handOnChart'
import { expect, test } from './test'

/** Prices go on, and the scale with them. */
const near = ([x, y]: Place) => [expect.closeTo(x, 1), expect.closeTo(y, 1)]

test('drawings are drawn, moved and found again after a reload', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/chart?timeframe=H4')
  const hand = await handOnChart(page)
  const expected: Place[] = []
  for (const tool of ['Trend Line', 'Vector', 'Support Line', 'Resistance Line']) {
    await hand.chooseTool(tool)
    await hand.drag([0.3, 0.5], [0.5, 0.5])
    const drawn = (await hand.grips()).slice(expected.length)
    const held = drawn.pop()!
    // Right of the newest candle, where nothing draws a point to itself.
    const to: Place = [0.9, 0.1 + expected.length / 10]
    await hand.drag(held, to)
    expected.push(...drawn, drawn.length > 0 ? to : [held[0], to[1]])
    expect(await hand.grips(), tool).toEqual(expected.map(near))
  }
  await page.reload()
  await handOnChart(page)
  await expect.poll(hand.grips).toEqual(expected.map(near))
})
