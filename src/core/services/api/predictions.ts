import { acceptedReply } from '@/core/utils/envelopeData'
import { toNumber } from '@/core/utils/numbers'
import type { InstrumentCode } from '@/core/utils/pairs'
import { isRecord } from '@/core/utils/records'
import { gateway } from './gateway'

export const PREDICTION_HORIZON_HOURS = [1, 4, 8, 24] as const

export interface PredictionQuery {
  symbol: InstrumentCode
  timeframe?: string
  /** Hours ahead. */
  horizon?: number
  /** Left out while nobody knows it. */
  currentPrice?: number | null
}

/** How earlier forecasts for the pair did. */
export interface TrackRecord {
  forecasts: number | null
  /** Share of forecasts whose direction was right, from 0 to 1. */
  directionAccuracy: number | null
  meanErrorPips: number | null
}

/** What the models expect of a pair. What the gateway doesn't tell is null. */
export interface PricePrediction {
  symbol: InstrumentCode
  currentPrice: number | null
  predictedPrice: number | null
  /** In percent: 0.25 is a quarter of one. */
  priceChangePercent: number | null
  /** From 0 to 1. */
  confidence: number | null
  /** "UP", "DOWN" or another word of the gateway's. */
  direction: string
  /** "BULL", "BEAR", "SIDEWAYS" or another word. */
  detectedRegime: string
  featuresUsed: string[]
  trackRecord: TrackRecord | null
  isBullish: boolean
  isBearish: boolean
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

function namesOf(features: unknown): string[] {
  if (!Array.isArray(features)) return []
  return features
    .map((feature: unknown) => textOf(isRecord(feature) ? feature.name : feature))
    .filter(Boolean)
}

export function formatPrediction(body: unknown): PricePrediction {
  const reply = acceptedReply(body, 'The models gave no forecast.')
  if (!isRecord(reply)) throw new Error('The reply holds no prediction.')
  const direction = textOf(reply.direction)
  const record = isRecord(reply.track_record) ? reply.track_record : null
  return {
    symbol: textOf(reply.symbol),
    currentPrice: toNumber(reply.current_price),
    predictedPrice: toNumber(reply.predicted_price),
    priceChangePercent: toNumber(reply.price_change_percent),
    confidence: toNumber(reply.confidence),
    direction,
    detectedRegime: textOf(reply.detected_regime),
    featuresUsed: namesOf(reply.features_used),
    trackRecord: record && {
      forecasts: toNumber(record.forecasts),
      directionAccuracy: toNumber(record.direction_accuracy),
      meanErrorPips: toNumber(record.mean_error_pips),
    },
    isBullish: direction === 'UP',
    isBearish: direction === 'DOWN',
  }
}

export const predictionService = {
  async getPrediction(query: PredictionQuery): Promise<PricePrediction> {
    const { symbol, timeframe, horizon, currentPrice } = query
    return formatPrediction(
      await gateway.post('/api/v1/ml/predictions', {
        symbol,
        timeframe: timeframe || 'H1',
        horizon: horizon || 24,
        current_price: currentPrice ?? undefined,
      }),
    )
  },

  /** By horizon: "1h", "4h", "8h", "24h". One after another, since each takes the models a while. */
  async getMultiHorizonPredictions(
    query: PredictionQuery,
  ): Promise<Record<string, PricePrediction>> {
    const predictions: Record<string, PricePrediction> = {}
    for (const horizon of PREDICTION_HORIZON_HOURS) {
      predictions[`${horizon}h`] = await predictionService.getPrediction({ ...query, horizon })
    }
    return predictions
  },
}
