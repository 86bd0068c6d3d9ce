import { DEFAULT_FORMAT } from '@/features/metrics/utils/displaySettings'

/** How figures are written beside a chart. */
export const FIGURE_LOOK = {
  precision: { percent: 2, ratio: 2, currency: 2 },
  format: DEFAULT_FORMAT,
}
