import { createHash, randomBytes, randomUUID, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { createStateFile } from './stateFile'

export interface User {
  id: string
  /** As typed at registration; accounts are found whatever its case. */
  email: string
  first_name: string
  last_name: string
  created_at: string
  password: string
  /** What the areas keep for this user; see `userData`. */
  data: Record<string, unknown>
}

type TokenKind = 'access' | 'refresh' | 'reset'

interface Token {
  kind: TokenKind
  userId: string
  /** Tokens of one sign-in end together. */
  session: string
  expires: number
}

interface State {
  users: Record<string, User>
  /** By the hash of the token; the token itself is known to its holder alone. */
  tokens: Record<string, Token>
}

const DAY_MS = 86_400_000
const derive = promisify<string, string, number, Buffer>(scrypt)

async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${(await derive(password, salt, 32)).toString('hex')}`
}

async function matches(password: string, stored: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split(':')
  return timingSafeEqual(await derive(password, salt, 32), Buffer.from(hash, 'hex'))
}

const hashToken = (token: string) => createHash('sha256').update(token).digest('hex')
const sameEmail = (one: string, other: string) =>
  one.trim().toLowerCase() === other.trim().toLowerCase()

function isState(value: unknown): value is State {
  const { users, tokens } = (value ?? {}) as Partial<State>
  return typeof users === 'object' && !!users && typeof tokens === 'object' && !!tokens
}

export function createUsers(dataFile: string | undefined, now: () => number) {
  const { state, changed, flush } = createStateFile<State>(
    dataFile,
    { users: {}, tokens: {} },
    isState,
  )
  // Compared against when no such user exists, so that both refusals take equally long.
  const nobodysPassword = hashPassword(randomUUID())

  function findByEmail(email: string): User | undefined {
    return Object.values(state.users).find((user) => sameEmail(user.email, email))
  }

  async function add(
    profile: Pick<User, 'email' | 'first_name' | 'last_name'>,
    password: string,
  ): Promise<User | undefined> {
    const hashed = await hashPassword(password)
    if (findByEmail(profile.email)) return undefined
    const user: User = {
      id: randomUUID(),
      ...profile,
      created_at: new Date(now()).toISOString(),
      password: hashed,
      data: {},
    }
    state.users[user.id] = user
    changed()
    return user
  }

  async function findByPassword(email: string, password: string): Promise<User | undefined> {
    const user = findByEmail(email)
    const right = await matches(password, user?.password ?? (await nobodysPassword))
    return right ? user : undefined
  }

  async function setPassword(user: User, password: string): Promise<void> {
    user.password = await hashPassword(password)
    endTokens(({ userId }) => userId === user.id)
  }

  function issueToken(kind: TokenKind, user: User, lifetimeMs: number, session: string): string {
    // Expired tokens stay for a day, to be told from made-up ones.
    endTokens(({ expires }) => expires < now() - DAY_MS)
    const token = randomBytes(32).toString('base64url')
    state.tokens[hashToken(token)] = { kind, userId: user.id, session, expires: now() + lifetimeMs }
    changed()
    return token
  }

  function readToken(kind: TokenKind, token: string) {
    const entry = state.tokens[hashToken(token)]
    const user = entry?.kind === kind ? state.users[entry.userId] : undefined
    if (!entry || !user) return undefined
    return { user, session: entry.session, expired: entry.expires <= now() }
  }

  /** Reads a token that is good for one use. */
  function spendToken(kind: TokenKind, token: string) {
    const found = readToken(kind, token)
    if (!found) return undefined
    delete state.tokens[hashToken(token)]
    changed()
    return found.expired ? undefined : found
  }

  function endTokens(which: (token: Token) => boolean): void {
    for (const [hash, token] of Object.entries(state.tokens)) {
      if (which(token)) delete state.tokens[hash]
    }
    changed()
  }

  function expireAccessTokens(user: User): void {
    for (const token of Object.values(state.tokens)) {
      if (token.kind === 'access' && token.userId === user.id) token.expires = now()
    }
    changed()
  }

  return {
    all: () => Object.values(state.users),
    add,
    findByEmail,
    findByPassword,
    setPassword,
    issueToken,
    readToken,
    spendToken,
    endSession: (session: string) => endTokens((token) => token.session === session),
    expireAccessTokens,
    /** To be called after a change of a user's data that no request asked for. */
    changed,
    flush,
  }
}

export type Users = ReturnType<typeof createUsers>

/**
 * Room for an area's own data in each user's record, filled by `create` when first asked for:
 * `const notes = userData('notes', () => [] as Note[])`, then `notes(user).push(…)`. It is saved
 * with the user, so it must survive JSON.
 */
export function userData<Data>(key: string, create: (user: User) => Data): (user: User) => Data {
  return (user) => (user.data[key] ??= create(user)) as Data
}
