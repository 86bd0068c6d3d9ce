/*
 * Draws each candle's own volume as a half transparent column, on a scale below the candles that
 * formats its values as volumes.
 */
import { SCALE_OPTIONS, type IndicatorDefinition } from './definition'

export const volume: IndicatorDefinition = {
  name: 'Volume',
  idPrefix: 'volume',
  defaultParams: [],
  type: 'Volume',
  requiresPeriod: false,
  configurable: false,
  scale: {
    id: 'volume',
    options: { ...SCALE_OPTIONS, scaleMargins: { top: 0.75, bottom: 0.15 } },
    priceFormat: { type: 'volume' },
  },
  lines: { volume: { kind: 'histogram', look: () => ({ opacity: 0.5 }) } },
  calculate: (candles) => ({
    volume: candles.map(({ time, volume }) => ({ time, value: volume })),
  }),
  // Nothing is averaged, so a column depends on its one candle.
  reach: () => 1,
}
