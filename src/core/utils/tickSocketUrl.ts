import { PROXY_WS_URL } from '@/core/config'
import type { InstrumentCode } from './pairs'
import { savedStorage } from './storage'

/** Where an instrument's ticks come from. Its query holds the access token: keep it out of logs. */
export function buildTickSocketUrl(instrument: InstrumentCode): string {
  const token = savedStorage.readText('access_token')
  const query = token ? `?token=${encodeURIComponent(token)}` : ''
  return `${PROXY_WS_URL}/ws/ticks/${encodeURIComponent(instrument)}${query}`
}
