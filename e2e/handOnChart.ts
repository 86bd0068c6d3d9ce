import { expect, type Page } from '@playwright/test'

/** A share of the plot's width and of its height, from the upper left corner. */
export type Place = readonly [x: number, y: number]

interface Pointer {
  move: (x: number, y: number, options?: { steps?: number }) => Promise<void>
  down: () => Promise<void>
  up: () => Promise<void>
}

/** The user's hand on the plot of the chart on the page. */
export async function handOnChart(page: Page, pointer: Pointer = page.mouse) {
  const pane = page.locator('.drawing-pane')
  await expect.poll(async () => (await pane.boundingBox())?.width).toBeGreaterThan(0)
  const { x: left, y: top, width, height } = (await pane.boundingBox())!
  const pointAt = ([x, y]: Place) => [left + x * width, top + y * height] as const

  async function drag(from: Place, to: Place, beforeRelease?: () => Promise<void>): Promise<void> {
    await pointer.move(...pointAt(from))
    await pointer.down()
    await pointer.move(...pointAt(to), { steps: 4 })
    await beforeRelease?.()
    await pointer.up()
  }

  return {
    async chooseTool(name: string) {
      await page.getByRole('button', { name: 'Drawing Tools' }).click()
      await page.getByRole('button', { name, exact: true }).click()
    },
    press: (place: Place) => drag(place, place),
    drag,
    /** Where the handles of all drawings are. */
    async grips(): Promise<Place[]> {
      const boxes = await Promise.all(
        (await pane.locator('.grip, text.body').all()).map((grip) => grip.boundingBox()),
      )
      return boxes.map((box) => [
        (box!.x + box!.width / 2 - left) / width,
        (box!.y + box!.height / 2 - top) / height,
      ])
    },
  }
}

/** Does on a touch screen what `page.mouse` does with the mouse. */
export async function fingerOn(page: Page): Promise<Pointer & { cancel: () => Promise<void> }> {
  const tools = await page.context().newCDPSession(page)
  let at = { x: 0, y: 0 }
  let isDown = false
  const touch = async (type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel') => {
    isDown = type === 'touchStart' || type === 'touchMove'
    await tools.send('Input.dispatchTouchEvent', { type, touchPoints: isDown ? [at] : [] })
  }
  return {
    async move(x, y, { steps = 1 } = {}) {
      const from = at
      for (let step = 1; step <= steps; step++) {
        const share = step / steps
        at = { x: from.x + (x - from.x) * share, y: from.y + (y - from.y) * share }
        if (isDown) await touch('touchMove')
      }
    },
    down: () => touch('touchStart'),
    up: () => touch('touchEnd'),
    /** The system takes the touch away, for a gesture of its own. */
    cancel: () => touch('touchCancel'),
  }
}
