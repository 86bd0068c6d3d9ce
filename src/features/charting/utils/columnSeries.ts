/*
 * Draws a custom lightweight-charts series of columns between zero and each value. The library
 * hands bars and options to update, which just stores them; renderer returns one lasting object
 * whose draw reads what was stored last. Before the first update nothing is painted.
 */
import {
  customSeriesDefaultOptions,
  type CustomData,
  type CustomSeriesOptions,
  type CustomSeriesWhitespaceData,
  type ICustomSeriesPaneRenderer,
  type ICustomSeriesPaneView,
  type PaneRendererCustomData,
  type Time,
} from 'lightweight-charts'

export interface ColumnData extends CustomData {
  value: number
}

export interface ColumnSeriesOptions extends CustomSeriesOptions {
  /** The share of a bar's room that its column takes. */
  barWidth: number
  /**
   * From 0 to 1, applied to the columns as the canvas's globalAlpha.
   */
  opacity: number
}

type Columns = PaneRendererCustomData<Time, ColumnData>

/** Columns that stand on zero. The kit's own histogram has no width to choose. */
export class ColumnSeries implements ICustomSeriesPaneView<Time, ColumnData, ColumnSeriesOptions> {
  private columns: Columns | null = null
  private options = this.defaultOptions()

  private readonly paneRenderer: ICustomSeriesPaneRenderer = {
    draw: (target, priceToCoordinate) => {
      const { columns, options } = this
      const { from, to } = columns?.visibleRange ?? { from: 0, to: 0 }
      const zero = priceToCoordinate(0)
      // Without a coordinate for zero the columns have no base to be measured from.
      if (!columns || zero === null) return
      // A conflated bar stands for several, so it gets the room of them all.
      const spacing = columns.barSpacing * columns.conflationFactor
      target.useBitmapCoordinateSpace(({ context, horizontalPixelRatio, verticalPixelRatio }) => {
        context.fillStyle = options.color
        context.globalAlpha = options.opacity
        // In device pixels, at least one: a spacing of 6, a barWidth of 0.8 and a ratio of 2 give
        // round(9.6) = 10.
        const width = Math.max(1, Math.round(spacing * options.barWidth * horizontalPixelRatio))
        for (const { x, originalData } of columns.bars.slice(from, to)) {
          const top = priceToCoordinate(originalData.value)
          if (top === null) continue
          const left = Math.round(x * horizontalPixelRatio - width / 2)
          const base = Math.round(zero * verticalPixelRatio)
          // The height is negative where top lies above the base, as canvas y grows downwards;
          // fillRect then fills upwards.
          context.fillRect(left, base, width, Math.round(top * verticalPixelRatio) - base)
        }
      })
    },
  }

  renderer(): ICustomSeriesPaneRenderer {
    return this.paneRenderer
  }

  update(columns: Columns, options: ColumnSeriesOptions): void {
    this.columns = columns
    this.options = options
  }

  priceValueBuilder({ value }: ColumnData): number[] {
    // Zero is included so that autoscaling keeps the foot of the columns in view.
    return [0, value]
  }

  isWhitespace(
    data: ColumnData | CustomSeriesWhitespaceData<Time>,
  ): data is CustomSeriesWhitespaceData<Time> {
    // Tests for the key and not for its value, so a column of 0 still counts as data.
    return !('value' in data)
  }

  defaultOptions(): ColumnSeriesOptions {
    return { ...customSeriesDefaultOptions, color: '#26A69A', barWidth: 0.8, opacity: 1 }
  }
}
