/*
 * Checks when background refreshes are claimed and released, using a real router in memory, the
 * real auth store and fake channels that write "+name" or "-name" to a shared log. Each step
 * clears the log, performs one action, lets pending promises settle and compares what was written,
 * so order counts as well as content.
 */
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { initializePollingCoordinator, type Channel } from './pollingCoordinator'

const page = { template: '<p />' }
/**
 * Stands for the selected account; null means there is nothing to refresh. It is reactive, so
 * assigning it is enough to move the claim.
 */
const account = shallowRef<string | null>(null)
let log: string[]

const channel = (name: string, routes?: string[], subject?: () => string | null): Channel => ({
  name,
  routes,
  // Loading is asynchronous as with a real import, so a first claim appears only after the
  // promises are flushed.
  load: () =>
    Promise.resolve({
      acquire: () => log.push(`+${name}`),
      release: () => log.push(`-${name}`),
      subject,
    }),
})

async function start() {
  // The health route has no name and so matches no channel that lists routes. The locked one
  // refuses entry, which leaves the current route as it was.
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', name: 'Login', component: page },
      { path: '/dashboard', name: 'Dashboard', component: page },
      { path: '/chart', name: 'Chart', component: page },
      { path: '/health', component: page },
      { path: '/locked', name: 'News', component: page, beforeEnter: () => false },
    ],
  })
  const stop = initializePollingCoordinator(router, {}, [
    channel('account', undefined, () => account.value),
    channel('prices', ['Dashboard', 'Chart']),
    channel('news', ['Dashboard', 'News']),
    channel('health'),
  ])
  await router.push('/')
  const after = async (action: () => unknown) => {
    log = []
    await action()
    await flushPromises()
    return log.join(' ')
  }
  return { router, stop, after }
}

const signIn = () =>
  useAuthStore().$patch({
    accessToken: 'token',
    user: { id: 1, email: '', first_name: '', last_name: '' },
  })

beforeEach(() => {
  setActivePinia(createPinia())
  account.value = null
  log = []
})

it('claims what the open route needs, and nothing while nobody is signed in', async () => {
  const { router, after } = await start()
  expect(await after(() => router.push('/dashboard'))).toBe('')
  // Claims follow the order of the channel list. The account channel is wanted too but has no
  // subject yet.
  expect(await after(signIn)).toBe('+prices +news +health')
  expect(await after(() => router.push('/chart'))).toBe('-news')
  // The guard rejects this navigation, so the chart stays open and its prices stay claimed.
  expect(await after(() => router.push('/locked'))).toBe('')
  expect(await after(() => router.push('/health'))).toBe('-prices')
  expect(await after(() => router.push('/dashboard'))).toBe('+prices +news')
  expect(await after(() => useAuthStore().logout())).toBe('-prices -news -health')
  expect(await after(() => router.push('/chart'))).toBe('')
})

it('follows the selected account, and lets everything go when it is stopped', async () => {
  const { stop, after } = await start()
  await after(signIn)
  expect(await after(() => (account.value = 'one'))).toBe('+account')
  // A new subject releases the old claim before it takes its own.
  expect(await after(() => (account.value = 'two'))).toBe('-account +account')
  expect(await after(() => (account.value = null))).toBe('-account')
  // Claims the account again, so that stopping has both it and health to release.
  account.value = 'two'
  await flushPromises()
  expect(await after(stop)).toBe('-account -health')
  expect(await after(() => (account.value = 'one'))).toBe('')
})

it('goes on with the other channels when one fails', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { router } = await start()
  const broken = { name: 'broken', load: () => Promise.reject(new Error('offline')) }
  const refused = {
    name: 'refused',
    load: () =>
      Promise.resolve({ acquire: () => Promise.reject(new Error('no')), release: () => {} }),
  }
  log = []
  // The coordinator from start() still runs on the same router and writes to the same log, hence
  // the check for one entry instead of the whole log.
  initializePollingCoordinator(router, {}, [broken, refused, channel('sound')])
  signIn()
  await flushPromises()
  expect(log).toContain('+sound')
})
