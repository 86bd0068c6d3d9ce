/** Also the types of the drawings that the tools make. */
export type DrawingType =
  | 'trendline'
  | 'vector'
  | 'support'
  | 'resistance'
  | 'fibonacci'
  | 'rectangle'
  | 'ellipse'
  | 'arrow'
  | 'text'

/** How a tool draws: with a single press, from a press to its release, or from one press to the next. */
type DrawingGesture = 'press' | 'drag' | 'two presses'

export interface DrawingTool {
  readonly id: DrawingType
  readonly name: string
  /** A ligature of the icon font. */
  readonly icon: string
  readonly description: string
  readonly gesture: DrawingGesture
}

export const toolsByCategory: Readonly<Record<string, readonly DrawingTool[]>> = {
  Lines: [
    {
      id: 'trendline',
      name: 'Trend Line',
      icon: 'trending_up',
      description: 'Draw trend lines to identify support and resistance',
      gesture: 'drag',
    },
    {
      id: 'vector',
      name: 'Vector',
      icon: 'north_east',
      description: 'Draw a ray from start through end that extends to the chart edge',
      gesture: 'drag',
    },
    {
      id: 'support',
      name: 'Support Line',
      icon: 'trending_down',
      description: 'Add horizontal support levels',
      gesture: 'press',
    },
    {
      id: 'resistance',
      name: 'Resistance Line',
      icon: 'trending_up',
      description: 'Add horizontal resistance levels',
      gesture: 'press',
    },
  ],
}

export const drawingTools = Object.values(toolsByCategory).flat()
