/** How sure a session's signals have to be, by their kind. */
export interface SignalConfigs {
  INDICATOR_SIGNAL?: { min_confidence: number; [field: string]: unknown }
  STRATEGY_SIGNAL?: { min_confidence: number; [field: string]: unknown }
  [signal: string]: unknown
}

/** How many signals a session acts on: the fewer, the surer. */
export interface SignalVolumeTier {
  id: 'low' | 'medium' | 'high'
  label: string
  volume: string
  description: string
  indicatorMinConfidence: number
  strategyMinConfidence: number
}

const conservative: SignalVolumeTier = {
  id: 'low',
  label: 'Conservative',
  volume: 'Low volume',
  description: 'Fewer, higher-confidence signals.',
  indicatorMinConfidence: 0.8,
  strategyMinConfidence: 0.75,
}
const medium: SignalVolumeTier = {
  id: 'medium',
  label: 'Medium',
  volume: 'Balanced',
  description: 'Balanced mix of quality and frequency.',
  indicatorMinConfidence: 0.7,
  strategyMinConfidence: 0.65,
}
const high: SignalVolumeTier = {
  id: 'high',
  label: 'High',
  volume: 'Higher volume',
  description: 'More signals, lower confidence threshold.',
  indicatorMinConfidence: 0.6,
  strategyMinConfidence: 0.55,
}

export const TIERS: readonly SignalVolumeTier[] = [conservative, medium, high]

export const configsOf = (tier: SignalVolumeTier): SignalConfigs => ({
  INDICATOR_SIGNAL: { min_confidence: tier.indicatorMinConfidence },
  STRATEGY_SIGNAL: { min_confidence: tier.strategyMinConfidence },
})

/** The tier nearest to the thresholds; what they don't name counts as in the middle tier. */
export function closestTier(configs: SignalConfigs | null | undefined): SignalVolumeTier {
  const indicator = configs?.INDICATOR_SIGNAL?.min_confidence ?? medium.indicatorMinConfidence
  const strategy = configs?.STRATEGY_SIGNAL?.min_confidence ?? medium.strategyMinConfidence
  const distance = (tier: SignalVolumeTier) =>
    // Hundredths, so that two equal distances are equal.
    Math.round(
      100 *
        (Math.abs(indicator - tier.indicatorMinConfidence) +
          Math.abs(strategy - tier.strategyMinConfidence)),
    )
  // The middle tier comes first, to win a tie with its neighbours.
  return [medium, conservative, high].reduce((best, tier) =>
    distance(tier) < distance(best) ? tier : best,
  )
}
