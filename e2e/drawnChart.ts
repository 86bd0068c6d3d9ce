import type { JSHandle, Page } from '@playwright/test'

export interface DrawnChart {
  /** The close of every bar by its time, UTC seconds. */
  closes: Record<number, number>
  lastClose: number
  /** The prices between which the price axis runs. */
  axis: { from: number; to: number }
  /** How many bars' room there is right of the newest one. */
  room: number
  /** Between the newest bar and the price axis, in pixels. */
  roomInPixels: number
}

interface ExposedChart {
  chartInstance: {
    value: {
      timeScale: () => {
        scrollPosition: () => number
        options: () => { barSpacing: number }
        timeToIndex: (time: number, findNearest: boolean) => number
        timeToCoordinate: (time: number) => number
        setVisibleLogicalRange: (range: { from: number; to: number }) => void
      }
      subscribeCrosshairMove: (listener: (at: { hoveredObjectId?: unknown }) => void) => void
    }
  }
  mainSeries: {
    value: {
      data: () => { time: number; close?: number; value?: number }[]
      priceScale: () => { getVisibleRange: () => { from: number; to: number } | null }
    } | null
  }
}

/** The chart itself, through what its component shows its page. */
function findChart(page: Page): Promise<JSHandle<ExposedChart | null>> {
  return page.evaluateHandle(() => {
    interface VueNode {
      component?: { subTree: VueNode; exposed?: object }
      children?: unknown
    }

    function findIn(node: VueNode | null | undefined): ExposedChart | null {
      if (typeof node !== 'object' || node === null) return null
      const { component, children } = node
      if (component?.exposed && 'mainSeries' in component.exposed) {
        return component.exposed as ExposedChart
      }
      const inner = [
        component?.subTree,
        ...(Array.isArray(children) ? (children as VueNode[]) : []),
      ]
      return inner.reduce<ExposedChart | null>((found, child) => found ?? findIn(child), null)
    }

    const root = document.querySelector('#app') as unknown as { _vnode?: VueNode }
    return findIn(root._vnode)
  })
}

export async function readChart(page: Page): Promise<DrawnChart | null> {
  const found = await findChart(page)
  return found.evaluate((chart) => {
    const series = chart?.mainSeries.value
    const axis = series?.priceScale().getVisibleRange()
    const bars = series?.data() ?? []
    if (!axis || bars.length === 0) return null
    const closes = bars.map((bar) => [bar.time, bar.close ?? bar.value ?? NaN] as const)
    const timeScale = chart!.chartInstance.value.timeScale()
    const room = timeScale.scrollPosition()
    return {
      closes: Object.fromEntries(closes),
      lastClose: closes.at(-1)![1],
      axis: { from: axis.from, to: axis.to },
      room,
      roomInPixels: Math.round(room * timeScale.options().barSpacing),
    }
  })
}

/** What is marked on the bar of a time (UTC seconds), found with the mouse. */
export async function marksAt(page: Page, time: number): Promise<unknown[]> {
  const chart = (await findChart(page)) as JSHandle<ExposedChart>
  const marks = await chart.evaluateHandle(({ chartInstance }, barTime) => {
    const found = new Set<unknown>()
    const timeScale = chartInstance.value.timeScale()
    const bar = timeScale.timeToIndex(barTime, false)
    // Right of what stands on the chart, and wide enough for a mark's text.
    timeScale.setVisibleLogicalRange({ from: bar - 20, to: bar + 2 })
    chartInstance.value.subscribeCrosshairMove(({ hoveredObjectId }) => found.add(hoveredObjectId))
    return found
  }, time)
  await page.evaluate(() => new Promise(requestAnimationFrame))
  const x = await chart.evaluate(
    ({ chartInstance }, barTime) => chartInstance.value.timeScale().timeToCoordinate(barTime),
    time,
  )
  const plot = (await page.locator('.plot-area').boundingBox())!
  await page.mouse.move(plot.x + x, plot.y + 20)
  await page.mouse.move(plot.x + x, plot.y + plot.height - 40, { steps: 60 })
  return marks.evaluate((found) => [...found].filter(Boolean))
}
