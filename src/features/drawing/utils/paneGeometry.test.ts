/*
 * Checks how segments and rays are cut to a pane of 100 by 50. Each row holds a line and the part
 * expected of it, both as four numbers, and `run` translates between these and the points that the
 * functions take. Null stands for nothing in the pane.
 */
import { describe, expect, it } from 'vitest'
import { clipSegmentToPane, extendRayToPaneEdge } from './paneGeometry'

const pane = { width: 100, height: 50 }

type Line = readonly [x1: number, y1: number, x2: number, y2: number]
/**
 * `run` can take either function, since both have the same signature.
 */
type Clip = typeof clipSegmentToPane

function run(clip: Clip, [x1, y1, x2, y2]: Line) {
  const part = clip({ x: x1, y: y1 }, { x: x2, y: y2 }, pane)
  // Without the sign of a zero.
  return part && [part.x1, part.y1, part.x2, part.y2].map((value) => value + 0)
}

describe('the part of a line in the pane', () => {
  // The corner case by numbers: the line from (90, -20) to (120, 10) enters at the top at 2/3 of
  // its way but has left on the right at 1/3, so nothing remains.
  it.each<[string, Line, Line | null]>([
    ['is the whole line inside', [10, 10, 90, 40], [10, 10, 90, 40]],
    ['is cut at both edges and keeps its direction', [120, 25, -20, 25], [100, 25, 0, 25]],
    ['is cut at a slant', [-10, -10, 20, 20], [0, 0, 20, 20]],
    ['is one point where the line only touches', [-5, 10, 0, 10], [0, 10, 0, 10]],
    ['lies on the edge', [-10, 0, 50, 0], [0, 0, 50, 0]],
    ['is a point for a point', [10, 10, 10, 10], [10, 10, 10, 10]],
    ['is nothing beside the pane', [-10, 10, -10, 40], null],
    ['is nothing for a line that passes a corner', [90, -20, 120, 10], null],
  ])('%s', (_, line, part) => {
    expect(run(clipSegmentToPane, line)).toEqual(part)
  })
})

describe('the part of a ray in the pane', () => {
  it.each<[string, Line, Line | null]>([
    ['runs to the edge', [10, 10, 20, 10], [10, 10, 100, 10]],
    ['begins where the ray enters', [-10, 10, 0, 10], [0, 10, 100, 10]],
    ['never lies behind its start', [10, 10, 0, 10], [10, 10, 0, 10]],
    ['is nothing for a ray that leads away', [-10, 10, -20, 10], null],
    ['is a corner that the ray leaves at once', [0, 0, -1, -1], [0, 0, 0, 0]],
    ['is nothing without a direction', [10, 10, 10, 10], null],
  ])('%s', (_, line, part) => {
    expect(run(extendRayToPaneEdge, line)).toEqual(part)
  })
})
