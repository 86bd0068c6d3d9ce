/** The id in the gateway's account routes: `oanda_` and the account number. */
export function toBrokerAccountId(
  brokerType: string | null | undefined,
  accountNumberOrId: string | null | undefined,
): string {
  const number = (accountNumberOrId ?? '').trim()
  const broker = (brokerType ?? '').trim().toLowerCase()
  if (!number || !broker || number.includes('_')) return number
  return `${broker}_${number}`
}

/** The broker's own number in a broker account id. */
export function extractAccountNumber(brokerAccountId: string | null | undefined): string {
  const id = (brokerAccountId ?? '').trim()
  return id.slice(id.indexOf('_') + 1)
}

/** By number alone: the gateway's reports may leave the broker's prefix out. */
export function isSameAccount(id: string, otherId: string): boolean {
  return extractAccountNumber(id) === extractAccountNumber(otherId)
}
