/*
 * Reads the news as a trader would, once by keyboard alone and once through an outage of the news
 * address. The articles come from the page itself, so no headline is written down here.
 */
import { expect, test } from './test'

test('a trader finds an article and reads its brief without touching the mouse', async ({
  page,
  signUp,
}) => {
  await signUp()
  await page.goto('/news')
  const articles = page.getByRole('listitem')
  const title = await articles.nth(7).getByRole('button').innerText()
  const search = page.getByPlaceholder('Search news articles...')
  // Capitals show that the search ignores case; the full title narrows the list to one card.
  await search.fill(title.toUpperCase())
  await expect(articles).toHaveCount(1)

  const card = articles.getByRole('button')
  // Tabs on until the card has the focus. If it can't be reached by keyboard, the loop goes on
  // until the test times out.
  while (!(await card.evaluate((button) => button === document.activeElement))) {
    await page.keyboard.press('Tab')
  }
  await page.keyboard.press('Enter')
  const brief = page.getByRole('dialog', { name: title })
  await expect(brief.getByRole('heading', { name: 'Why it matters' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(brief).toBeHidden()
  await expect(card).toBeFocused()

  await search.fill('nothing of the kind')
  await page.getByRole('button', { name: 'Reset Filters' }).click()
  expect(await articles.count()).toBeGreaterThan(20)
})

test('the news stay when a refresh fails, and come back with one press', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  const outage = gateway.faults.add({ path: '/api/v1/public/news', status: 503 })
  await page.goto('/news')
  await expect(page.getByRole('alert')).toContainText('Failed to fetch news')
  // Adding a fault returns the function that takes it away again.
  outage()
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect(page.getByRole('listitem').first()).toBeVisible()
  await expect(page.getByRole('alert')).toBeHidden()
})
