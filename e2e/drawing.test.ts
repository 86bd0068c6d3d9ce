/*
 * Draws on the chart with a mouse or a finger and compares where the handles of the drawings end
 * up. Places are shares of the plot, from 0 to 1, so they hold for any screen size. The tests read
 * the handles through `grips`, and `near` lets each coordinate be off by less than 0.05, because
 * the scale moves with the prices.
 */
import { fingerOn, handOnChart, type Place } from './handOnChart'
import { expect, test } from './test'

/** Prices go on, and the scale with them. */
const near = ([x, y]: Place) => [expect.closeTo(x, 1), expect.closeTo(y, 1)]

/**
 * These two move up and down only: when their handle is dragged, its x stays and just its y
 * follows the hand.
 */
const LEVELS = ['Support Line', 'Resistance Line']
const TOOLS = [
  ...LEVELS,
  'Trend Line',
  'Vector',
  'Fibonacci Retracement',
  'Rectangle',
  'Ellipse',
  'Arrow',
  'Text Annotation',
]

test('every kind of drawing is drawn, moved and found again after a reload', async ({
  page,
  signUp,
}) => {
  test.slow()
  await signUp()
  await page.goto('/chart?timeframe=H4')
  const hand = await handOnChart(page)
  const expected: Place[] = []
  for (const tool of TOOLS) {
    await hand.chooseTool(tool)
    if (tool === 'Arrow') await page.getByRole('button', { name: 'Up-Left' }).click()
    await hand.drag([0.3, 0.5], [0.5, 0.5])
    // This tool takes one more point than the drag gives it.
    if (tool === 'Fibonacci Retracement') await hand.press([0.5, 0.5])
    if (tool === 'Text Annotation') await page.keyboard.type('Breakout')
    // The handles of earlier drawings come first in the list, so cutting them off leaves those of
    // the new one.
    const drawn = (await hand.grips()).slice(expected.length)
    const held = drawn.pop()!
    // Right of the newest candle, where nothing draws a point to itself.
    const to: Place = [0.9, 0.1 + expected.length / 20]
    // The target's height grows with the handles so far: 0.1 with none, 0.1 + 4/20 = 0.3 with
    // four. No two drawings are thus dropped on the same spot, where a later press could take hold
    // of the wrong one.
    await hand.drag(held, to)
    expected.push(...drawn, LEVELS.includes(tool) ? [held[0], to[1]] : to)
    expect(await hand.grips(), tool).toEqual(expected.map(near))
  }
  await page.reload()
  // Called only to wait until the plot has a size again. The old `hand` stays usable, since its
  // locators are looked up at each call and the plot keeps its place.
  await handOnChart(page)
  await expect.poll(hand.grips).toEqual(expected.map(near))
  await expect(page.getByPlaceholder('Enter text...')).toHaveValue('Breakout')

  await hand.press(expected[0]!)
  await page.keyboard.press('Delete')
  // Cutting off one entry is enough because the first drawing, a support line, has a single
  // handle.
  expect(await hand.grips()).toEqual(expected.slice(1).map(near))
})

test('a drawing belongs to its chart, also when another one comes in the middle of it', async ({
  page,
  signUp,
}) => {
  await signUp()
  await page.goto('/chart?timeframe=H1')
  const hand = await handOnChart(page)
  await hand.chooseTool('Trend Line')
  await hand.drag([0.3, 0.3], [0.85, 0.4])
  const drawn = await hand.grips()
  // The start lies among the candles and may be drawn to one of them, so only the end is compared.
  expect(drawn).toEqual([expect.anything(), near([0.85, 0.4])])

  await hand.chooseTool('Rectangle')
  // The timeframe changes between the last move and the release. It is done by key, as the mouse
  // button is still held down.
  await hand.drag([0.2, 0.6], [0.5, 0.8], () =>
    page.getByRole('button', { name: '4h' }).press('Enter'),
  )
  await hand.chooseTool('Fibonacci Retracement')
  // One point is set on the 4h chart; the press after the change to 1h must not be taken as its
  // second.
  await hand.press([0.2, 0.6])
  await page.getByRole('button', { name: '1h' }).click()
  await expect.poll(hand.grips).toEqual(drawn.map(near))
  await hand.press([0.4, 0.6])
  expect(await hand.grips()).toEqual(drawn.map(near))
  await page.getByRole('button', { name: '4h' }).click()
  // An empty list would also be found before a drawing had time to appear, so the test waits
  // first.
  await page.waitForTimeout(500)
  expect(await hand.grips()).toEqual([])
})

test.describe('on a touch screen', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

  test('a finger draws and moves, and the page stays where it is', async ({ page, signUp }) => {
    await signUp()
    await page.goto('/chart?timeframe=H4')
    const finger = await handOnChart(page, await fingerOn(page))
    await finger.chooseTool('Rectangle')
    await finger.drag([0.2, 0.9], [0.85, 0.3])
    const [start, end] = (await finger.grips()) as [Place, Place]
    expect(end).toEqual(near([0.85, 0.3]))
    // By its middle, and then by a corner, which a finger needs not hit exactly.
    const middle: Place = [(start[0] + end[0]) / 2, (start[1] + end[1]) / 2]
    await finger.drag(middle, [middle[0], middle[1] - 0.1])
    // The corner is at (0.85, 0.2) after the move up by 0.1. The finger lands 0.03 and 0.02 beside
    // it and keeps that distance, so letting go at (0.7, 0.52) leaves the corner at (0.67, 0.5).
    await finger.drag([0.88, 0.22], [0.7, 0.52])
    expect(await finger.grips()).toEqual([near([start[0], start[1] - 0.1]), near([0.67, 0.5])])
    expect(await page.evaluate(() => scrollY)).toBe(0)
    await finger.chooseTool('Remove Selected')
    expect(await finger.grips()).toEqual([])
  })
})
