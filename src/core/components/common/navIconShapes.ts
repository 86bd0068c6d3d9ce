/** One filled shape each, on a grid of 24 by 24. */
export const navIconShapes = {
  dashboard: 'M3 3h8v10H3zM3 15h8v6H3zM13 3h8v6h-8zM13 11h8v10h-8z',
  trading: 'M3.4 18.5 2 17.1l7.5-7.6 4 4L20 7h-4V5h7.5v7.5h-2v-4l-8 8-4-4z',
  ai_analysis:
    'M6 9h10v3H6zM18 4h3v3h-3zM3 18h2.5v2.5H3zM7.5 18H10v2.5H7.5zM12 18h2.5v2.5H12zM16.5 18H19v2.5h-2.5z',
  performance:
    'M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zm2 7v7h2v-7zm4-3v10h2V7zm4 6v4h2v-4z',
  strategy:
    'M12 1 3 5v6c0 5.5 3.8 10.7 9 12 5.2-1.3 9-6.5 9-12V5zm2.6 14.9A5.3 5.3 0 1 1 13 6.3a4.3 4.3 0 0 0 3.7 7.5 5.3 5.3 0 0 1-2.1 2.1z',
  signals:
    'M3.2 6.2 15.5 1.2l.8 1.8L8.3 6H20a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V8c0-.8.5-1.5 1.2-1.8zM7 20a3 3 0 1 0 0-6 3 3 0 0 0 0 6zM4 8v4h16V8z',
  predictions: 'M20 11H7.8l5.6-5.6L12 4l-8 8 8 8 1.4-1.4L7.8 13H20z',
} as const

/**
 * Taken from the keys of the table, so a shape added there is a valid name at once, while removing
 * or renaming one turns typed uses of the old name into compile errors. No second list has to be
 * kept in step.
 */
export type NavIconName = keyof typeof navIconShapes
