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

/**
 * Both `toolsByCategory` and `drawingTools` hand out the same objects, so every field is
 * read-only: a change through one would show in the other.
 */
export interface DrawingTool {
  /**
   * Unique among the entries below, but the compiler doesn't see to it: a second entry with the
   * same id, or a `DrawingType` without a tool, would still compile.
   */
  readonly id: DrawingType
  readonly name: string
  /** A ligature of the icon font. */
  readonly icon: string
  readonly description: string
  /** With a single press, from a press to its release, or from one press to the next. */
  readonly gesture: 'press' | 'drag' | 'two presses'
}

/** In the order of the tool picker. */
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
  Analysis: [
    {
      id: 'fibonacci',
      name: 'Fibonacci Retracement',
      icon: 'timeline',
      description: 'Draw Fibonacci retracement levels',
      gesture: 'two presses',
    },
  ],
  Shapes: [
    {
      id: 'rectangle',
      name: 'Rectangle',
      icon: 'crop_square',
      description: 'Draw rectangles for pattern analysis',
      gesture: 'drag',
    },
    {
      id: 'ellipse',
      name: 'Ellipse',
      icon: 'radio_button_unchecked',
      description: 'Draw ellipses for pattern analysis',
      gesture: 'drag',
    },
    {
      id: 'arrow',
      name: 'Arrow',
      icon: 'arrow_forward',
      description: 'Place a directional arrow emoji on the chart',
      gesture: 'press',
    },
  ],
  Text: [
    {
      id: 'text',
      name: 'Text Annotation',
      icon: 'text_fields',
      description: 'Add text annotations to the chart',
      gesture: 'press',
    },
  ],
}

/**
 * Built once when the module loads, so a tool written into a category turns up here without
 * further work. `Object.values` keeps the written order of names like these: four lines, then
 * Fibonacci, three shapes and the text. A category named like a whole number, such as '1', would
 * jump to the front.
 */
export const drawingTools = Object.values(toolsByCategory).flat()
