import { extendRayToPaneEdge, type PaneBox, type PixelPoint } from './paneGeometry'

/** How far handles and symbols reach beyond their points. */
const MARGIN = 24
/** How far texts reach to the right. */
const TEXT_ROOM = 220

/** Whether anything of a drawing may lie in the pane. */
export function isInSight(
  type: string,
  start: PixelPoint,
  end: PixelPoint,
  pane: PaneBox,
): boolean {
  const left = Math.min(start.x, end.x) - MARGIN
  const right = Math.max(start.x, end.x) + MARGIN
  const isAtHeight =
    Math.max(start.y, end.y) + MARGIN >= 0 && Math.min(start.y, end.y) - MARGIN <= pane.height
  if (type === 'support' || type === 'resistance') return isAtHeight
  if (type === 'vector' && extendRayToPaneEdge(start, end, pane)) return true
  const room = type === 'fibonacci' || type === 'text' ? TEXT_ROOM : 0
  return isAtHeight && left <= pane.width && right + room >= 0
}
