/*
 * Checks that the storage wrapper returns only values of the expected shape and goes on working in
 * memory when the browser's storage throws.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { isRecord } from './records'
import { savedStorage } from './storage'

describe('saved storage', () => {
  beforeEach(() => localStorage.clear())

  it('reads back what it wrote', () => {
    expect(savedStorage.write('layout', { version: 1 })).toBe(true)
    expect(savedStorage.read('layout', isRecord)).toEqual({ version: 1 })
  })

  // Broken JSON and the empty text fail to parse; the list and `null` parse but are turned down by
  // `isRecord`.
  it.each(['{"version":', '[1,2]', 'null', ''])('takes %j for nothing', (text) => {
    localStorage.setItem('layout', text)
    expect(savedStorage.read('layout', isRecord)).toBeNull()
  })

  it('keeps what a full or refused storage did not take, as long as the page lasts', () => {
    const refuse = () => {
      throw new DOMException('The quota has been exceeded.', 'QuotaExceededError')
    }
    // The stub takes effect because `savedStorage` looks up `localStorage` anew on each call.
    vi.stubGlobal('localStorage', { getItem: refuse, setItem: refuse, removeItem: refuse })
    expect(savedStorage.write('layout', { version: 2 })).toBe(false)
    expect(savedStorage.read('layout', isRecord)).toEqual({ version: 2 })
    savedStorage.remove('layout')
    expect(savedStorage.readText('layout')).toBeNull()
  })
})
