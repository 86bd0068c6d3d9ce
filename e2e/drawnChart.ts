import type { Page } from '@playwright/test'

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

/** Reads the chart itself, through the chart and series that its component shows its page. */
export function readChart(page: Page): Promise<DrawnChart | null> {
  return page.evaluate(() => {
    interface VueNode {
      component?: { subTree: VueNode; exposed?: Record<string, { value: unknown }> }
      children?: unknown
    }
    interface Series {
      data: () => { time: number; close?: number; value?: number }[]
      priceScale: () => { getVisibleRange: () => { from: number; to: number } | null }
    }

    function findChart(
      node: VueNode | null | undefined,
    ): Record<string, { value: unknown }> | null {
      if (typeof node !== 'object' || node === null) return null
      const { component, children } = node
      if (component?.exposed && 'mainSeries' in component.exposed) return component.exposed
      const inner = [
        component?.subTree,
        ...(Array.isArray(children) ? (children as VueNode[]) : []),
      ]
      return inner.reduce<ReturnType<typeof findChart>>(
        (found, child) => found ?? findChart(child),
        null,
      )
    }

    const root = document.querySelector('#app') as unknown as { _vnode?: VueNode }
    const chart = findChart(root._vnode)
    const series = chart?.mainSeries?.value as Series | undefined
    const axis = series?.priceScale().getVisibleRange()
    const bars = series?.data() ?? []
    if (!axis || bars.length === 0) return null
    const closes = bars.map((bar) => [bar.time, bar.close ?? bar.value ?? NaN] as const)
    const kitChart = chart!.chartInstance!.value as {
      timeScale: () => { scrollPosition: () => number; options: () => { barSpacing: number } }
    }
    const timeScale = kitChart.timeScale()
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
