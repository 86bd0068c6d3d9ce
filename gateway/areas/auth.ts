/*
 * Signs users up, in and out, and lets them renew a session or reset a password. The `users` store
 * issues and checks tokens; the routes here read the request, choose the error and shape the
 * answer. Access and refresh tokens share a session id, through which signing out ends the
 * session. The area also hands out the last reset token of an address to whoever sets it up.
 */
import { randomUUID } from 'node:crypto'
import type { FastifyRequest } from 'fastify'
import { bearerToken, type Area } from '../context'
import { GatewayError, invalidFields } from '../errors'
import type { User } from '../users'

const REFRESH_LIFETIME_MS = 30 * 86_400_000
const RESET_LIFETIME_MS = 3_600_000

/** The body's fields as texts; what is missing or no text counts as empty. */
function textsOf(request: FastifyRequest) {
  const body = (request.body ?? {}) as Record<string, unknown>
  return (field: string) => (typeof body[field] === 'string' ? body[field] : '')
}

/**
 * Names the fields one by one, so that a field added to `User` does not reach the browser
 * unnoticed.
 */
const profileOf = ({ id, email, first_name, last_name, created_at }: User) => ({
  id,
  email,
  first_name,
  last_name,
  created_at,
})

export const auth: Area<{ lastResetToken: (email: string) => string | undefined }> = (
  app,
  { users, accessTokenLifetimeMs, requireUser, clientAddress },
) => {
  const resetTokens = new Map<string, string>()

  // Starts a new session unless one is passed in, as the refresh route does to carry on the old
  // one. `expires_in` is in seconds: a lifetime of 900,000 ms becomes 900.
  function signIn(user: User, session: string = randomUUID()) {
    return {
      access_token: users.issueToken('access', user, accessTokenLifetimeMs, session),
      refresh_token: users.issueToken('refresh', user, REFRESH_LIFETIME_MS, session),
      token_type: 'bearer',
      expires_in: Math.round(accessTokenLifetimeMs / 1000),
      user_id: user.id,
    }
  }

  app.post('/api/v1/auth/register', async (request, reply) => {
    const text = textsOf(request)
    const email = text('email').trim()
    // Gathers the problems before refusing, so a form with two bad fields hears of both at once.
    const problems: Record<string, string> = {}
    // Asks only for text without spaces on both sides of a single @, so `a@b` passes.
    if (!/^[^\s@]+@[^\s@]+$/.test(email)) problems.email = 'Enter a valid e-mail address'
    if (!text('password')) problems.password = 'Enter a password'
    if (Object.keys(problems).length) throw invalidFields(problems)

    const profile = { email, first_name: text('first_name'), last_name: text('last_name') }
    const user = await users.add(profile, text('password'))
    // `add` returns no user when the address is taken.
    if (!user) throw new GatewayError(409, 'An account with this e-mail address already exists')
    return reply.code(201).send(signIn(user))
  })

  app.post('/api/v1/auth/login', async (request) => {
    const text = textsOf(request)
    const user = await users.findByPassword(text('username'), text('password'))
    if (!user) throw new GatewayError(401, 'Incorrect e-mail address or password')
    return signIn(user)
  })

  app.get('/api/v1/auth/me', (request) => profileOf(requireUser(request)))

  app.post('/api/v1/auth/refresh', (request) => {
    const found = users.spendToken('refresh', textsOf(request)('refresh_token'))
    if (!found) throw new GatewayError(401, 'Refresh token is invalid or has expired')
    return signIn(found.user, found.session)
  })

  app.post('/api/v1/auth/logout', (request) => {
    requireUser(request)
    // `requireUser` gives the user but not the session, so the token is read a second time to
    // learn which session to end.
    const session = users.readToken('access', bearerToken(request))?.session
    if (session) users.endSession(session)
    return { message: 'Signed out' }
  })

  // The answer is the same whether or not the address is known.
  app.post('/api/v1/auth/forgot-password', (request) => {
    const user = users.findByEmail(textsOf(request)('email'))
    if (user) {
      const token = users.issueToken('reset', user, RESET_LIFETIME_MS, randomUUID())
      // Keyed by user, so a newer request replaces the token kept here for that user.
      resetTokens.set(user.id, token)
      console.info(`Mail to ${user.email}: ${clientAddress()}/reset-password?token=${token}`)
    }
    return { message: 'If the address is registered, a reset link is on its way' }
  })

  app.post('/api/v1/auth/reset-password', async (request) => {
    const text = textsOf(request)
    // Checked before the token is spent, so an empty password does not use up the link.
    if (!text('new_password')) throw invalidFields({ new_password: 'Enter a new password' })
    const found = users.spendToken('reset', text('token'))
    if (!found) throw new GatewayError(400, 'This reset link is invalid or has expired')
    await users.setPassword(found.user, text('new_password'))
    return { message: 'Password changed' }
  })

  return {
    lastResetToken: (email) => resetTokens.get(users.findByEmail(email)?.id ?? ''),
  }
}
