import { expect, type Page } from '@playwright/test'

/** A share of the plot's width and of its height, from the upper left corner. */
export type Place = readonly [x: number, y: number]

/** The user's hand on the plot of the chart on the page. */
export async function handOnChart(page: Page) {
  const pane = page.locator('.drawing-pane')
  await expect.poll(async () => (await pane.boundingBox())?.width).toBeGreaterThan(0)
  const { x: left, y: top, width, height } = (await pane.boundingBox())!
  const pointAt = ([x, y]: Place) => [left + x * width, top + y * height] as const

  return {
    async chooseTool(name: string) {
      await page.getByRole('button', { name: 'Drawing Tools' }).click()
      await page.getByRole('button', { name, exact: true }).click()
    },
    async press(place: Place) {
      await page.mouse.click(...pointAt(place))
    },
    async drag(from: Place, to: Place) {
      await page.mouse.move(...pointAt(from))
      await page.mouse.down()
      await page.mouse.move(...pointAt(to), { steps: 4 })
      await page.mouse.up()
    },
    /** Where the handles of all drawings are. */
    async grips(): Promise<Place[]> {
      const boxes = await Promise.all(
        (await pane.locator('.grip').all()).map((grip) => grip.boundingBox()),
      )
      return boxes.map((box) => [
        (box!.x + box!.width / 2 - left) / width,
        (box!.y + box!.height / 2 - top) / height,
      ])
    },
  }
}
