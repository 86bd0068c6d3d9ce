/** From the price of the first point, at 0, to that of the second. */
export const FIB_LEVELS = [
  { ratio: 0, color: '#9C27B0', label: '0%' },
  { ratio: 0.236, color: '#CE93D8', label: '23.6%' },
  { ratio: 0.382, color: '#BA68C8', label: '38.2%' },
  { ratio: 0.5, color: '#AB47BC', label: '50%' },
  { ratio: 0.618, color: '#8E24AA', label: '61.8%' },
  { ratio: 0.786, color: '#7B1FA2', label: '78.6%' },
  { ratio: 1, color: '#9C27B0', label: '100%' },
] as const
