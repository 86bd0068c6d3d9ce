/*
 * Finds out from the painted pixels which indicators the chart shows and in which order from top
 * to bottom. The test gives each indicator a colour of its own, then changes chart type, pair and
 * timeframe and reloads, and expects the same bands whenever the pair is EUR/USD again. Reads are
 * polled because the chart paints some time after a click.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './test'

const COLORS = { ema: '#ff00ff', macd: '#ffff00', rsi: '#00ffff' }

/** The indicators whose colours are painted, from top to bottom; overlapping ones share an entry. */
function readBands(page: Page): Promise<string[]> {
  // The function runs in the browser and can't see this module's constants, so the colours are
  // handed over as an argument.
  return page.locator('.chart-container').evaluate((container, colors) => {
    // The candles' canvas comes before the crosshair's, which has the same size.
    const [plot] = [...container.querySelectorAll('canvas')].sort(
      (one, other) => other.width * other.height - one.width * one.height,
    )
    // Sorting keeps the document order of canvases of equal size, so the earlier one is taken.
    const { width, height } = plot!
    const { data } = plot!.getContext('2d')!.getImageData(0, 0, width, height)
    const pixels = new Uint32Array(data.buffer)
    const areas = Object.entries(colors).map(([name, color]) => {
      const channels = [1, 3, 5].map((i) => parseInt(color.slice(i, i + 2), 16))
      // '#ff00ff' becomes the bytes 255, 0, 255 and 255 for full opacity. Reading them as one
      // number the same way as the image data makes the comparison independent of the machine's
      // byte order.
      const pixel = new Uint32Array(Uint8Array.of(...channels, 255).buffer)[0]!
      // Pixels are stored row by row, so the first index tells how high a colour begins and the
      // last how low it ends. A colour that isn't painted gives -1 and is dropped below.
      return { name, first: pixels.indexOf(pixel), last: pixels.lastIndexOf(pixel) }
    })
    const painted = areas.filter(({ first }) => first >= 0).sort((a, b) => a.first - b.first)
    return painted.reduce<string[]>((bands, { name, first }, i) => {
      // A band stands apart only if all earlier ones have ended. With rsi at 500 to 900 and macd
      // from 700, the result is one entry, 'rsi and macd'.
      const isApart = painted.slice(0, i).every(({ last }) => last < first)
      return isApart ? [...bands, name] : [...bands.slice(0, -1), `${bands.at(-1)} and ${name}`]
    }, [])
  }, COLORS)
}

test('indicators keep their look and place through switches and a reload', async ({
  page,
  signUp,
}) => {
  await signUp()
  await page.goto('/chart')
  const indicators = page.getByRole('button', { name: 'Indicators' })
  await indicators.click()
  const emaPeriod = page.getByRole('spinbutton', { name: 'EMA' })
  await emaPeriod.fill('50')
  await emaPeriod.press('Enter')
  await page.getByLabel('RSI').check()
  await page.getByLabel('MACD').check()
  await page.getByLabel('Color of ema_50').fill(COLORS.ema)
  await page.getByLabel('Color of rsi_14').fill(COLORS.rsi)
  await page.getByRole('button', { name: 'MACD Settings' }).click()
  await page.getByLabel('MACD Line Color:').fill(COLORS.macd)
  const all = ['ema', 'rsi', 'macd']
  await expect.poll(() => readBands(page)).toEqual(all)

  await page.getByRole('button', { name: 'Chart Type' }).click()
  await page.getByRole('button', { name: 'Line', exact: true }).click()
  await expect.poll(() => readBands(page)).toEqual(all)

  await page.getByLabel('Instrument:').selectOption('USD/JPY')
  // The indicators belong to the pair they were set on, so the other one shows none.
  await expect.poll(() => readBands(page)).toEqual([])
  await page.getByRole('button', { name: '4h', exact: true }).click()
  await page.getByLabel('Instrument:').selectOption('EUR/USD')
  await page.getByRole('button', { name: '5m', exact: true }).click()
  await expect.poll(() => readBands(page)).toEqual(all)

  await page.reload()
  await expect.poll(() => readBands(page)).toEqual(all)
})
