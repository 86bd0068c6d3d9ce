import '@/core/assets/styles/index.css'
import { createBareKit } from './bareKit'
import type { Contestant, Pair } from './contestant'
import { createOurChart } from './ourChart'

declare global {
  interface Window {
    bench?: typeof takeStep
  }
}

const FRAME_MS = 1000 / 60

const stage = (id: string) => document.querySelector<HTMLElement>(`#${id}`)!
const contestants = {
  bareKit: createBareKit(stage('bareKit')),
  ourChart: await createOurChart(stage('ourChart')),
}
const nextFrame = () => new Promise<number>(requestAnimationFrame)

/** Returns when the frame has been painted that shows what is drawn now. */
async function painted(): Promise<void> {
  await nextFrame()
  const { port1, port2 } = new MessageChannel()
  await new Promise((resolve) => {
    port1.onmessage = resolve
    port2.postMessage(null)
  })
}

/** Draws a pair, and tells how many milliseconds passed until it was seen. */
async function show(chart: Contestant, pair?: Pair): Promise<number> {
  const start = performance.now()
  chart.show(pair)
  await painted()
  return performance.now() - start
}

const steps = {
  open: (chart: Contestant) => chart.open(),
  addIndicators: (chart: Contestant) => chart.addIndicators(),
  addDrawings: (chart: Contestant) => chart.addDrawings(),
  showNothing: (chart: Contestant) => show(chart),
  showEuro: (chart: Contestant) => show(chart, 'EUR_USD'),
  showPound: (chart: Contestant) => show(chart, 'GBP_USD'),

  /** Many ticks in one task, each with all that it sets off, and nothing painted in between. */
  async tick(chart: Contestant, count: number) {
    for (let number = 0; number < count; number++) {
      chart.tick(number)
      for (let turn = 0; turn < 5; turn++) await Promise.resolve()
    }
  },

  /** Plays all candles in the same way, and tells how many. */
  async play(chart: Contestant) {
    const count = await chart.rewind()
    for (let number = 0; number < count; number++) {
      chart.playNext()
      for (let turn = 0; turn < 5; turn++) await Promise.resolve()
    }
    return count
  },

  async tickAndPaint(chart: Contestant, count: number) {
    for (let number = 0; number < count; number++) {
      chart.tick(number)
      await painted()
    }
  },

  /** Ticks ten times a second, and counts the frames that are lost in the meantime. */
  async countLostFrames(chart: Contestant, ms: number) {
    let number = 0
    const timer = setInterval(() => chart.tick(number++), 100)
    let former = await nextFrame()
    const end = former + ms
    let lost = 0
    while (former < end) {
      const frame = await nextFrame()
      lost += Math.max(Math.round((frame - former) / FRAME_MS) - 1, 0)
      former = frame
    }
    clearInterval(timer)
    return lost
  },
}

export type ChartName = keyof typeof contestants
export type Step = keyof typeof steps

async function takeStep(name: ChartName, step: Step, amount = 0): Promise<number | void> {
  return steps[step](contestants[name], amount)
}
window.bench = takeStep
