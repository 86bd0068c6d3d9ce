/*
 * Builds the bench page, serves it locally and drives it in Chromium to compare two charts on
 * speed, lost frames and memory. Each figure is taken from both charts in turn, reduced to a
 * median and printed beside its aim; nothing fails when an aim is missed. The charts keep their
 * state from one measurement to the next, so the order of the script counts: charts are opened,
 * then shown candles, then given indicators, and drawings come last. Browser, server and build
 * folder are removed at the end, even after an error.
 */
import { chromium } from '@playwright/test'
import { mkdtemp, rm } from 'node:fs/promises'
import { cpus, tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { build, preview } from 'vite'
import { reportIndicators } from './bench/indicators'
import type { ChartName, Step } from './bench/page'
import { findBrowser } from './findBrowser'

// The application's chart beside the bare charting kit: the same candles and ticks, in turns, in
// one browser. Work is the processor time of the page's main thread.
const CHARTS = ['bareKit', 'ourChart'] as const
/**
 * The numbers of rounds are odd, so the median is a value that was really measured.
 */
const ROUNDS = 9
const SHOWINGS = 31
const TICKS = 500
const PAINTED_TICKS = 30
const PAN_MS = 3000
/**
 * At 60 frames a second, a pan of 3000 ms has room for 180 frames.
 */
const FRAME_MS = 1000 / 60
/** After so long nothing moves any more. */
const CALM_MS = 500

const outDir = await mkdtemp(join(tmpdir(), 'chart-bench-'))
const site = {
  root: fileURLToPath(new URL('./bench', import.meta.url)),
  configFile: fileURLToPath(new URL('../vite.config.ts', import.meta.url)),
  logLevel: 'warn',
  build: { outDir },
} as const
await build(site)
/**
 * Port 0 lets the system choose a free one, so the address has to be read from the server
 * afterwards.
 */
const server = await preview({ ...site, preview: { port: 0, host: '127.0.0.1' } })
const browser = await chromium.launch({ executablePath: findBrowser() })
const page = await browser.newPage({ viewport: { width: 1280, height: 1400 } })
const tools = await page.context().newCDPSession(page)

const take = (chart: ChartName, step: Step, amount?: number) =>
  page.evaluate(([chart, step, amount]) => window.bench!(chart, step, amount), [
    chart,
    step,
    amount,
  ] as const)

/** Milliseconds of the main thread. */
async function workOf(run: () => Promise<unknown>): Promise<number> {
  // The metric is a running total in seconds, so only the difference between two readings means
  // anything. It needs the Performance domain to be enabled first.
  const busySeconds = async () => {
    const { metrics } = await tools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value
  }
  const before = await busySeconds()
  await run()
  return ((await busySeconds()) - before) * 1000
}

async function timeToPaint(chart: ChartName): Promise<number> {
  // The chart is emptied and left to settle, so that the work of clearing it doesn't run into the
  // measurement.
  await take(chart, 'showNothing')
  await wait(CALM_MS)
  return (await take(chart, 'showEuro')) as number
}

async function workToPaint(chart: ChartName): Promise<number> {
  await take(chart, 'showNothing')
  await wait(CALM_MS)
  // The same steps as for the time to paint, but counting the main thread's work instead of using
  // the number that the page returns.
  return workOf(() => take(chart, 'showEuro'))
}

const tickWork = async (chart: ChartName) =>
  (await workOf(() => take(chart, 'tick', TICKS))) / TICKS

async function playedBarWork(chart: ChartName): Promise<number> {
  // The measured function's result is discarded by workOf, so the count of bars leaves through
  // this variable.
  let count = 1
  const work = await workOf(async () => void (count = (await take(chart, 'play')) as number))
  return work / count
}

const paintedTickWork = async (chart: ChartName) =>
  (await workOf(() => take(chart, 'tickAndPaint', PAINTED_TICKS))) / PAINTED_TICKS

async function lostFrames(chart: ChartName): Promise<number> {
  const { mouse } = page
  const { x, y } = (await page.locator(`#${chart}`).boundingBox())!
  // Not awaited yet: the page counts while the mouse moves below, and the loop ends when this
  // promise settles.
  const counted = take(chart, 'countLostFrames', PAN_MS)
  let isPanning = true
  void counted.finally(() => (isPanning = false))
  // Left of all drawings, which would take the press, and back in the end.
  await mouse.move(x + 150, y + 300)
  await mouse.down()
  for (let step = 0; isPanning; step++) {
    // The cosine starts at 1, so the first move is at x + 150, where the button went down, and the
    // chart doesn't jump. From there the mouse swings smoothly to x + 450 and back.
    await mouse.move(x + 300 - 150 * Math.cos(step / 20), y + 300)
  }
  await mouse.move(x + 150, y + 300)
  await mouse.up()
  return (await counted) as number
}

/** Milliseconds in each frame while the chart is panned. */
async function panWork(chart: ChartName): Promise<number> {
  let lost = 0
  const work = await workOf(async () => void (lost = await lostFrames(chart)))
  // Only frames that were drawn share the work: 900 ms with 30 of the 180 frames lost make 900 /
  // 150 = 6 ms each.
  return work / (PAN_MS / FRAME_MS - lost)
}

/** Megabytes that stay after many ticks and switches. */
async function heapGrowth(chart: ChartName): Promise<number> {
  const usedMegabytes = async () => {
    // Garbage is collected first, so the reading holds only what is still referenced.
    await tools.send('HeapProfiler.collectGarbage')
    return (await tools.send('Runtime.getHeapUsage')).usedSize / 2 ** 20
  }
  // The ticks are spread evenly over the switches: 8000 over 800 gives 10 before each, 20,000 over
  // 50 gives 400. Both numbers of switches are even, so each pass ends on the euro and the two
  // readings compare the same pair.
  const tickAndSwitch = async (ticks: number, switches: number) => {
    for (let done = 0; done < switches; done++) {
      await take(chart, 'tick', ticks / switches)
      await take(chart, done % 2 ? 'showEuro' : 'showPound')
    }
  }
  // Caches of a fixed size fill up first.
  await tickAndSwitch(8000, 800)
  const before = await usedMegabytes()
  await tickAndSwitch(20_000, 50)
  return (await usedMegabytes()) - before
}

/**
 * Sorts the given array in place, which is harmless here because compare drops its arrays
 * afterwards.
 */
const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!

async function compare(measure: (chart: ChartName) => Promise<number>, rounds: number) {
  const values: Record<ChartName, number[]> = { bareKit: [], ourChart: [] }
  for (let round = 0; round < rounds; round++) {
    // One measurement at a time, since both charts share the page's main thread. Taking turns
    // spreads any slow drift of the machine over both.
    for (const chart of CHARTS) values[chart].push(await measure(chart))
  }
  return { bareKit: median(values.bareKit), ourChart: median(values.ourChart) }
}

function report(subject: string, unit: string, aim: string, figures: Record<ChartName, number>) {
  const { bareKit, ourChart } = figures
  // No ratio is printed for a bare kit at 0, as with no lost frames, or below it, as with a
  // shrinking heap.
  const ratio = bareKit > 0 ? `${(ourChart / bareKit).toFixed(2)} times the bare kit` : ''
  const [bare, ours] = [bareKit, ourChart].map((figure) => `${figure.toFixed(2)} ${unit}`)
  console.log(`${subject} (aim: ${aim})\n  bare kit ${bare}, this chart ${ours}  ${ratio}`)
}

try {
  // Thread time leaves out the moments when the main thread is waiting for a processor, so other
  // programs disturb the figures less.
  await tools.send('Performance.enable', { timeDomain: 'threadTicks' })
  await page.goto(server.resolvedUrls!.local[0]!)
  await page.waitForFunction(() => window.bench)

  console.log(`${cpus().length} × ${cpus()[0]?.model}, Chromium ${browser.version()}\n`)
  for (const chart of CHARTS) await take(chart, 'open')
  const shown = await compare(timeToPaint, SHOWINGS)
  report('Time from 5000 candles to their first paint', 'ms', 'at most 1.3 times', shown)
  const worked = await compare(workToPaint, SHOWINGS)
  report('Work in that time', 'ms', 'none', worked)

  // The earlier measurements ended with the euro shown, so there is a last candle for ticks to
  // change. The first batch of ticks after adding indicators is run and its result thrown away.
  for (const chart of CHARTS) {
    await take(chart, 'addIndicators')
    await tickWork(chart)
  }
  const ticked = await compare(tickWork, ROUNDS)
  report('A tick on 5000 candles and three averages', 'ms', 'at most twice, under 1 ms', ticked)
  const painted = await compare(paintedTickWork, ROUNDS)
  report('The same with the frame that shows it', 'ms', 'none', painted)
  const played = await compare(playedBarWork, 3)
  report('A bar of a replay to 5000 candles', 'ms', 'at most a tick', played)
  const lost = await compare(lostFrames, 3)
  report('Frames lost while panning, 10 ticks a second', 'in 3 s', 'none more', lost)
  const grown = await compare(heapGrowth, 1)
  report('Heap growth over 20,000 ticks and 50 switches', 'MB', 'flat', grown)
  const panned = await compare(panWork, 3)
  report('Work in a frame while panning', 'ms', 'none', panned)
  // Drawings stay on the chart, so everything measured without them has to come before.
  for (const chart of CHARTS) await take(chart, 'addDrawings')
  const lostWithDrawings = await compare(lostFrames, 3)
  report('Frames lost with 50 drawings', 'in 3 s', 'none more', lostWithDrawings)
  const pannedWithDrawings = await compare(panWork, 3)
  report('Work with 50 drawings', 'ms', 'at most 4 ms more', pannedWithDrawings)
  reportIndicators()
} finally {
  await browser.close()
  await server.close()
  await rm(outDir, { recursive: true })
}
