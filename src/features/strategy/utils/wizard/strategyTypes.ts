/**
 * Lists the strategy types in labelled groups and finds the label or description for a stored
 * type. The groups serve only to arrange the types: a lookup flattens them and compares `value`
 * alone. A type that isn't listed is tolerated, so a strategy that holds one can still be
 * displayed.
 */
export interface StrategyTypeGroup {
  key: string
  label: string
  types: readonly { value: string; label: string; description: string }[]
}

/**
 * A type's `value` has to be unique across all groups, not just within its own, because a lookup
 * takes the first match. Labels may repeat: "Trend Following" names both a group and a type in it.
 */
export const strategyTypeGroups: readonly StrategyTypeGroup[] = [
  {
    key: 'trend',
    label: 'Trend Following',
    types: [
      {
        value: 'TREND_FOLLOWING',
        label: 'Trend Following',
        description:
          'Follows market trends, enters in direction of momentum. Best for trending markets.',
      },
      {
        value: 'MOMENTUM',
        label: 'Momentum',
        description:
          'Captures strong price movements in trend direction. Works well in volatile trending markets.',
      },
    ],
  },
  {
    key: 'reversal',
    label: 'Mean Reversion',
    types: [
      {
        value: 'MEAN_REVERSION',
        label: 'Mean Reversion',
        description:
          'Trades against extremes, expecting price to return to average. Best for ranging markets.',
      },
    ],
  },
  {
    key: 'breakout',
    label: 'Breakout',
    types: [
      {
        value: 'BREAKOUT',
        label: 'Breakout',
        description:
          'Enters when price breaks through support/resistance. Works in volatile markets.',
      },
    ],
  },
  {
    key: 'timeframe',
    label: 'Timeframe Based',
    types: [
      {
        value: 'SCALPING',
        label: 'Scalping',
        description: 'Very short-term trades (minutes). Requires tight stops and quick execution.',
      },
      {
        value: 'SWING',
        label: 'Swing Trading',
        description: 'Medium-term trades (hours to days). Balances opportunity with risk.',
      },
      {
        value: 'POSITION',
        label: 'Position Trading',
        description: 'Long-term trades (days to weeks). Requires patience and wider stops.',
      },
    ],
  },
  {
    key: 'other',
    label: 'Other',
    types: [
      {
        value: 'TECHNICAL',
        label: 'Technical Analysis',
        description: 'Based on chart patterns and technical indicators.',
      },
      {
        value: 'FUNDAMENTAL',
        label: 'Fundamental Analysis',
        description: 'Based on economic data and news events.',
      },
      {
        value: 'ARBITRAGE',
        label: 'Arbitrage',
        description: 'Exploits price differences. Requires fast execution and multiple accounts.',
      },
      {
        value: 'AI',
        label: 'AI-Powered',
        description: 'Uses advanced artificial intelligence for signal generation.',
      },
      { value: 'CUSTOM', label: 'Custom', description: 'Custom strategy with unique logic.' },
    ],
  },
]

/**
 * The comparison is exact, so `SWING` is found and `swing` isn't. The result is undefined for an
 * unknown type, and each of the two functions below has its own fallback.
 */
const findType = (type: string) =>
  strategyTypeGroups.flatMap(({ types }) => types).find(({ value }) => value === type)

/**
 * An unknown type is shown by its raw value, so the user still sees what is stored.
 */
export const getStrategyTypeLabel = (type: string): string => findType(type)?.label ?? type

/**
 * Unlike the label, an unknown type's description is an empty string, as the raw value would
 * explain nothing.
 */
export const getStrategyTypeDescription = (type: string): string =>
  findType(type)?.description ?? ''
