import type { InstrumentCode } from '@/core/utils/pairs'

/** A number, or its text. */
export type Decimal = number | string

/** A candle as the gateway sends it. */
export interface OhlcDataRow {
  /** ISO 8601. */
  time?: string
  open?: Decimal
  high?: Decimal
  low?: Decimal
  close?: Decimal
  /** A record of prices beside candles, a single price beside bid and ask. */
  mid?: { o: Decimal; h: Decimal; l: Decimal; c: Decimal } | Decimal
  volume?: Decimal
  bid?: Decimal
  ask?: Decimal
  bid_close?: Decimal
  ask_close?: Decimal
  mid_close?: Decimal
  [field: string]: unknown
}

export interface Price {
  instrument: InstrumentCode
  /** ISO 8601. */
  time: string
  bid: number
  ask: number
  mid?: number
  /** The mid price where there is one, else the bid. */
  price: number
}
