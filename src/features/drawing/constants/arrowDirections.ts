/**
 * Names the right-pointing arrow and opens with it a read-only list of eight arrow emojis and
 * their labels.
 */
export const RIGHT_ARROW = '➡️'

export const arrowDirections = [
  { emoji: RIGHT_ARROW, label: 'Right' },
  { emoji: '⬅️', label: 'Left' },
  { emoji: '⬆️', label: 'Up' },
  { emoji: '⬇️', label: 'Down' },
  { emoji: '↗️', label: 'Up-Right' },
  { emoji: '↖️', label: 'Up-Left' },
  { emoji: '↘️', label: 'Down-Right' },
  { emoji: '↙️', label: 'Down-Left' },
] as const
