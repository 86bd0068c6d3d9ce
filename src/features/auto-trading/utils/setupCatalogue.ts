/*
 * Holds the fixed choices for a trading setup: the styles with their descriptions, and the
 * currency pairs with readable names. The style values are identifiers that other code compares,
 * while the remaining style fields are plain texts. The list of pairs is built once, when the
 * module loads, from a table of codes and names.
 */
import { toPairName } from '@/core/utils/pairs'

/**
 * riskSettingsFor looks for "scalping" among the chosen styles to decide whether the M15 gates are
 * sent, so a renamed value has to change there too.
 */
export type TradingStyle = 'scalping' | 'day_trading' | 'swing_trading' | 'position_trading'

/**
 * Timeframes, holding period and stop loss are sentences to read, not figures to calculate with:
 * "M15, M30, H1" is one text, not a list.
 */
export interface StyleDescription {
  value: TradingStyle
  label: string
  icon: string
  characteristics: string
  timeframes: string
  holdingPeriod: string
  orderType: string
  stopLoss: string
}

/**
 * The scalping texts repeat figures of SCALP_V2_PRESET, such as M15 and the 12 pips for both stop
 * loss and take profit. Nothing links the two, so a change to one has to be made in the other by
 * hand.
 */
export const availableTradingStyles: readonly StyleDescription[] = [
  {
    value: 'scalping',
    label: 'Scalping',
    icon: 'flash_on',
    characteristics:
      'Short-horizon trading. Explicit scalping selection also enables the Scalp v2 M15 overlay: Doji family (verified), EMA Simple v2 (candidate), and MACD Simple (experimental).',
    timeframes: 'M5 plus Scalp v2 on M15 (12–16 UTC London–NY)',
    holdingPeriod: 'Seconds to minutes',
    orderType: 'MARKET orders (fast execution)',
    stopLoss: 'Fast execution on M5; Scalp v2 uses SL/TP 12/12 on M15',
  },
  {
    value: 'day_trading',
    label: 'Day Trading',
    icon: 'trending_up',
    characteristics: 'Intraday trading, balanced approach, standard positions',
    timeframes: 'M15, M30, H1',
    holdingPeriod: '1-8 hours (same day)',
    orderType: 'MARKET or LIMIT (balanced)',
    stopLoss: 'Medium (0.5x ATR)',
  },
  {
    value: 'swing_trading',
    label: 'Swing Trading',
    icon: 'show_chart',
    characteristics: 'Medium-term positions, patient approach, better entry prices',
    timeframes: 'H4, D1',
    holdingPeriod: 'Days to weeks',
    orderType: 'LIMIT orders (patient entry)',
    stopLoss: 'Wider (0.8x ATR)',
  },
  {
    value: 'position_trading',
    label: 'Position Trading',
    icon: 'timeline',
    characteristics: 'Long-term trend following, larger positions, minimal monitoring',
    timeframes: 'W1, MN1',
    holdingPeriod: 'Weeks to months',
    orderType: 'LIMIT orders (almost always)',
    stopLoss: 'Very wide (1.5x ATR)',
  },
]

/**
 * Each key becomes the value of a choice, and the name lists the currencies in the same order as
 * the key. The order of the entries is also the order of availableSymbols.
 */
const symbolNames = {
  EUR_USD: 'Euro / US Dollar',
  GBP_USD: 'British Pound / US Dollar',
  USD_JPY: 'US Dollar / Japanese Yen',
  USD_CHF: 'US Dollar / Swiss Franc',
  AUD_USD: 'Australian Dollar / US Dollar',
  USD_CAD: 'US Dollar / Canadian Dollar',
  NZD_USD: 'New Zealand Dollar / US Dollar',
  EUR_GBP: 'Euro / British Pound',
  EUR_JPY: 'Euro / Japanese Yen',
  GBP_JPY: 'British Pound / Japanese Yen',
  EUR_CHF: 'Euro / Swiss Franc',
  GBP_CHF: 'British Pound / Swiss Franc',
  AUD_JPY: 'Australian Dollar / Japanese Yen',
  CAD_JPY: 'Canadian Dollar / Japanese Yen',
  NZD_JPY: 'New Zealand Dollar / Japanese Yen',
  EUR_AUD: 'Euro / Australian Dollar',
  GBP_AUD: 'British Pound / Australian Dollar',
  EUR_CAD: 'Euro / Canadian Dollar',
  GBP_CAD: 'British Pound / Canadian Dollar',
  AUD_CAD: 'Australian Dollar / Canadian Dollar',
  NZD_CAD: 'New Zealand Dollar / Canadian Dollar',
  AUD_CHF: 'Australian Dollar / Swiss Franc',
  NZD_CHF: 'New Zealand Dollar / Swiss Franc',
}

/**
 * EUR_USD, for example, keeps its key as value and gets the name "Euro / US Dollar"; toPairName
 * makes the text on display.
 */
export const availableSymbols = Object.entries(symbolNames).map(([value, name]) => ({
  value,
  display: toPairName(value),
  name,
}))
