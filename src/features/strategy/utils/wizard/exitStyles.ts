/**
 * Lists the exit styles that can be offered for a strategy, with their texts, and looks them up by
 * value. An unknown value finds no style, and its label is then the value itself, so a stored
 * style that isn't listed still shows something. Whether a style uses stops is decided apart from
 * the list: a style added there counts as having none until that check names it too. The
 * break-even style is listed as coming soon and isn't among those that use stops.
 */
export interface ExitStyle {
  value: string
  label: string
  icon: string
  description: string
  whenCloses: string
  comingSoon: boolean
}

export const exitStrategyOptions: readonly ExitStyle[] = [
  {
    value: 'stop_target',
    label: 'Stop/Target Only',
    icon: 'gps_fixed',
    description: 'Close positions only when stop loss or take profit is hit',
    whenCloses: 'When stop loss or take profit is hit (exit conditions ignored)',
    comingSoon: false,
  },
  {
    value: 'hybrid',
    label: 'Hybrid (Signal + Stop/Target)',
    icon: 'merge_type',
    description:
      'Close when exit conditions OR stop/take profit trigger (whichever happens first). Use indicator exits from any indicators on the strategy, plus hard risk limits.',
    whenCloses: 'When exit conditions trigger OR stop/take profit hit (whichever happens first)',
    comingSoon: false,
  },
  {
    value: 'break_even',
    label: 'Break-Even Stop Loss',
    icon: 'balance',
    description:
      'Stop loss moves to entry price (break-even) after reaching a profit threshold (Coming Soon)',
    whenCloses: 'When break-even stop or take profit is hit (Coming Soon)',
    comingSoon: true,
  },
]

export const findExitStyle = (value: string): ExitStyle | undefined =>
  exitStrategyOptions.find((option) => option.value === value)

export const getExitStrategyLabel = (value: string): string => findExitStyle(value)?.label ?? value

/** Whether positions of this exit style are closed by a stop or a target at all. */
export const usesStops = (exitStyle: string): boolean =>
  exitStyle === 'stop_target' || exitStyle === 'hybrid'
