/**
 * Holds the colour palettes of the chart themes, keyed by name. Every palette spreads the same
 * candle colours, so a change here reaches all of them.
 */
const candleColors = { upColor: '#26a69a', downColor: '#ef5350' }

/**
 * `name` repeats the key, so that a palette handed on alone still tells which one it is. `DARK`
 * has a grid colour with an alpha of 0, which leaves its lines invisible.
 */
export const THEME_COLORS = {
  LIGHT: {
    name: 'LIGHT',
    background: '#000000',
    textColor: '#333333',
    gridColor: '#E0E0E0',
    borderColor: '#C0C0C0',
    ...candleColors,
    crosshairColor: '#758696',
  },
  DARK: {
    name: 'DARK',
    background: '#000000',
    textColor: '#D1D4DC',
    gridColor: 'rgba(0, 0, 0, 0)',
    borderColor: '#3A4A5A',
    ...candleColors,
    crosshairColor: '#758696',
  },
  PURPLE: {
    name: 'PURPLE',
    background: '#000000',
    textColor: '#D1D4DC',
    gridColor: '#4e31a5',
    borderColor: '#6542F4',
    ...candleColors,
    crosshairColor: '#9370DB',
  },
  DARK_BLUE: {
    name: 'DARK_BLUE',
    background: '#000000',
    textColor: '#D1D4DC',
    gridColor: '#1e3a46',
    borderColor: '#2c5364',
    ...candleColors,
    crosshairColor: '#758696',
  },
  GREEN: {
    name: 'GREEN',
    background: '#000000',
    textColor: '#D1D4DC',
    gridColor: '#2C5042',
    borderColor: '#3A6A59',
    ...candleColors,
    crosshairColor: '#758696',
  },
}

/**
 * Taken from the keys, so a new palette extends the type by itself.
 */
export type ThemeName = keyof typeof THEME_COLORS
export type ThemePalette = (typeof THEME_COLORS)[ThemeName]
