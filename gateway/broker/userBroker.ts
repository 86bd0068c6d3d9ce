/*
 * Ties each user to accounts at the simulated broker and decides which one a request means. A
 * user's record starts with a practice account full of sample trades. Looking up the connected
 * account also settles it, so orders and exits that were reached take effect before anyone reads
 * or trades on it.
 */
import type { GatewayContext } from '../context'
import { GatewayError } from '../errors'
import { userData, type User } from '../users'
import { openAccount, type Account } from './account'
import { createBroker } from './createBroker'
import { addSampleTrades, sampleAccountNumber } from './sampleTrades'

interface Credentials {
  environment: Account['environment']
  accountNumber: string
  created: number
  updated: number
}

/** A user's dealings with the broker. His access token is looked at and thrown away. */
interface UserBroker {
  credentials: Credentials | null
  /** By number; an account outlasts the credentials that led to it. */
  accounts: Record<string, Account>
  /**
   * Shared by all of the user's accounts and raised before use, so ids start at 1 and don't repeat
   * between accounts.
   */
  lastId: number
}

const PREFIX = 'oanda_'
export const accountIdOf = ({ number }: Account) => PREFIX + number

/** What the broker's areas share: whose account a request means, brought up to date. */
export function createUserBroker({ market, now }: Pick<GatewayContext, 'market' | 'now'>) {
  const broker = createBroker(market)

  const brokerOf = userData<UserBroker>('broker', (user) => {
    const created = now()
    const accountNumber = sampleAccountNumber(user.email)
    const account = openAccount(accountNumber, 'practice', created)
    const own: UserBroker = {
      credentials: { environment: 'practice', accountNumber, created, updated: created },
      accounts: { [accountNumber]: account },
      lastId: 0,
    }
    // Counts on `own` directly, because the record is still being made and `brokerOf` can't hand
    // it out yet.
    addSampleTrades(account, broker, user.email, created, () => String(++own.lastId))
    return own
  })

  const idsOf = (user: User) => () => String(++brokerOf(user).lastId)

  /** The account that the user's credentials lead to. */
  function connectedAccount(user: User): Account | undefined {
    const { credentials, accounts } = brokerOf(user)
    const account = credentials ? accounts[credentials.accountNumber] : undefined
    // Settling covers the whole time since the account was last settled, including any spell in
    // which it was disconnected.
    if (account) broker.settle(account, now(), idsOf(user))
    return account
  }

  function requireAccount(user: User, accountId?: string): Account {
    const account = connectedAccount(user)
    if (!account) throw new GatewayError(404, 'No broker account is connected')
    // The id is accepted with or without the prefix; without an id, whichever account is connected
    // will do.
    if (accountId !== undefined && accountId.replace(PREFIX, '') !== account.number) {
      throw new GatewayError(404, `Account ${accountId} was not found`)
    }
    return account
  }

  function connect(user: User, accountNumber: string, environment: Account['environment']): void {
    const own = brokerOf(user)
    const time = now()
    // A known number gets its old account back with trades and balance; only a new number opens an
    // empty one. The environment is then set in both cases.
    own.accounts[accountNumber] ??= openAccount(accountNumber, environment, time)
    own.accounts[accountNumber].environment = environment
    // Changing credentials keeps their first creation time, but after a disconnect there is none
    // to keep and it starts anew.
    const created = own.credentials?.created ?? time
    own.credentials = { environment, accountNumber, created, updated: time }
  }

  return {
    ...broker,
    idsOf,
    connectedAccount,
    requireAccount,
    connect,
    credentialsOf: (user: User) => brokerOf(user).credentials,
    // Only the credentials go; the account stays under its number for a later `connect`.
    disconnect: (user: User) => (brokerOf(user).credentials = null),
  }
}
