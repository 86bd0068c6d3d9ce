export const UNIT_DECIMALS = 6

/** 1,000 or 0.125, as exactly as an order can name it. */
export const unitsText = (units: number) =>
  units.toLocaleString('en-US', { maximumFractionDigits: UNIT_DECIMALS })
