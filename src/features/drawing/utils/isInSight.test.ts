/*
 * Checks which drawings count as visible, with one row per case and a single pane for all of them.
 */
import { expect, it } from 'vitest'
import { isInSight } from './isInSight'

const pane = { width: 600, height: 400 }
const left = { x: -300, y: 200 }
const farLeft = { x: -400, y: 210 }

// The last two rows live on the extra room: the text reaches to -100 + 24 + 220 = 144, and the
// arrow begins at 610 - 24 = 586, within 600.
it.each([
  ['a line that crosses the pane', 'trendline', left, { x: 900, y: 100 }, true],
  ['a line left of the pane', 'trendline', farLeft, left, false],
  ['a ray that runs into the pane', 'vector', farLeft, left, true],
  ['a ray that leads away from it', 'vector', left, farLeft, false],
  ['a level, wherever it was drawn', 'support', left, left, true],
  ['a level above the pane', 'support', { x: 0, y: -50 }, { x: 0, y: -50 }, false],
  ['a text that reaches into the pane', 'text', { x: -100, y: 50 }, { x: -100, y: 50 }, true],
  ['half a symbol', 'arrow', { x: 610, y: 50 }, { x: 610, y: 50 }, true],
])('%s', (_, type, start, end, isSeen) => {
  expect(isInSight(type, start, end, pane)).toBe(isSeen)
})
