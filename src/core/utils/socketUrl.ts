import { PROXY_WS_URL } from '@/core/config'
import { sessionToken } from '@/core/session'
import type { InstrumentCode } from './pairs'

/** Sockets send no headers, so the query holds the access token: keep the address out of logs. */
export function signedSocketUrl(address: string): string {
  const token = sessionToken()
  if (!token) return address
  return `${address}${address.includes('?') ? '&' : '?'}token=${encodeURIComponent(token)}`
}

/** Where an instrument's ticks come from. */
export function buildTickSocketUrl(instrument: InstrumentCode): string {
  return signedSocketUrl(`${PROXY_WS_URL}/ws/ticks/${encodeURIComponent(instrument)}`)
}
