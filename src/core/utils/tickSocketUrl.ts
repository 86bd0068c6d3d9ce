import { PROXY_WS_URL } from '@/core/config'
import { sessionToken } from '@/core/session'
import type { InstrumentCode } from './pairs'

/** Where an instrument's ticks come from. Its query holds the access token: keep it out of logs. */
export function buildTickSocketUrl(instrument: InstrumentCode): string {
  const token = sessionToken()
  const query = token ? `?token=${encodeURIComponent(token)}` : ''
  return `${PROXY_WS_URL}/ws/ticks/${encodeURIComponent(instrument)}${query}`
}
