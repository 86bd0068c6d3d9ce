/*
 * Lets users list, read, create, change, switch and delete their own strategies, and check the
 * logic of a rule. A change runs in a fixed order: `requireUser`, `ownStrategy` to find the
 * target, `checkFields` where content is sent, then `change`. Creating and changing both end in
 * `saved`, which tells the user's sockets. The list that `strategiesOf` returns is edited in
 * place, as are the strategies in it.
 */
import { validateLogicLocally } from '../../src/core/utils/conditionLanguage/validateLogicLocally'
import type { Area } from '../context'
import { GatewayError, invalidFields } from '../errors'
import { listIn } from '../fields'
import { REGISTRY } from '../strategies/registry'
import {
  addStrategy,
  strategiesOf,
  strategyFieldsIn,
  type StrategyFields,
  type UserStrategy,
} from '../strategies/userStrategies'
import type { User } from '../users'

type Body = Record<string, unknown>

interface ById {
  Params: { id: string }
}

const texts = { type: 'array', items: { type: 'string' } }
/**
 * Nothing is required here because creating and updating share the schema and an update may send a
 * single field. A missing name is caught later by `checkFields`.
 */
const strategyBody = {
  type: 'object',
  properties: {
    name: { type: 'string' },
    parameters: { type: 'object' },
    is_active: { type: 'boolean' },
    instruments: texts,
    timeframes: texts,
  },
}
const logicBody = { type: 'object', required: ['logic'], properties: { logic: { type: 'string' } } }

export const strategies: Area = (app, { now, requireUser, userSockets }) => {
  const answer = (data: unknown) => ({ status: 'success', data })

  app.get<{ Querystring: { status?: string } }>('/api/v1/strategies', (request) => {
    const user = requireUser(request)
    const { status } = request.query
    // Without a status the reply holds the user's own strategies; with one it holds the platform's
    // ready ones, in a different shape.
    if (!status) return answer(strategiesOf(user))
    const listed = REGISTRY.filter((strategy) => strategy.status === status)
    return { strategies: listed, total: listed.length }
  })

  app.get<ById>('/api/v1/strategies/user/:id', (request) => {
    const user = requireUser(request)
    if (request.params.id !== user.id) throw new GatewayError(403, 'Not your strategies')
    return answer(strategiesOf(user))
  })

  app.get<ById>('/api/v1/strategies/:id', (request) =>
    answer(ownStrategy(requireUser(request), request.params.id)),
  )

  app.post<{ Body: Body }>(
    '/api/v1/strategies',
    { schema: { body: strategyBody } },
    (request, reply) => {
      const user = requireUser(request)
      // The cast promises fields that the request may lack, so `checkFields` has to run before the
      // strategy is added.
      const fields = strategyFieldsIn(request.body) as StrategyFields
      checkFields(fields)
      void reply.code(201)
      return answer(saved(user, addStrategy(strategiesOf(user), user, fields, now())))
    },
  )

  // Parameters are replaced as a whole; every other field stays when it is not sent.
  app.put<ById & { Body: Body }>(
    '/api/v1/strategies/:id',
    { schema: { body: strategyBody } },
    (request) => {
      const user = requireUser(request)
      const strategy = ownStrategy(user, request.params.id)
      // A merged copy, so an update that sends only instruments is checked together with the name
      // and rules already stored, and a refused update leaves the stored strategy as it was.
      const fields = { ...strategy, ...strategyFieldsIn(request.body) }
      checkFields(fields)
      return answer(change(user, strategy, fields))
    },
  )

  app.delete<ById>('/api/v1/strategies/:id', (request) => {
    const user = requireUser(request)
    const strategy = ownStrategy(user, request.params.id)
    // `ownStrategy` returned an element of this very list, so indexOf finds it. A copy would give
    // -1, and splice would then remove the last strategy.
    strategiesOf(user).splice(strategiesOf(user).indexOf(strategy), 1)
    userSockets.send(user, { type: 'strategy_deleted', payload: { id: strategy.id } })
    return { status: 'success' }
  })

  // Registers one route for each action. Only the flag changes, so the fields aren't checked
  // again.
  for (const [action, is_active] of [
    ['activate', true],
    ['deactivate', false],
  ] as const) {
    app.put<ById>(`/api/v1/strategies/:id/${action}`, (request) => {
      const user = requireUser(request)
      return answer(change(user, ownStrategy(user, request.params.id), { is_active }))
    })
  }

  app.post<{ Body: { logic: string } }>(
    '/api/v1/strategies/validate-logic',
    { schema: { body: logicBody } },
    (request) => {
      // A faulty rule is an ordinary answer here, not an HTTP error as it is when a strategy is
      // saved.
      requireUser(request)
      return validateLogicLocally(request.body.logic)
    },
  )

  // Writes into the stored object, so the user's list needs no update. The new `updated_at` comes
  // last because an update passes a merged copy that still carries the old one.
  function change(user: User, strategy: UserStrategy, fields: Partial<StrategyFields>) {
    const updated_at = new Date(now()).toISOString()
    return saved(user, Object.assign(strategy, fields, { updated_at }))
  }

  // Call it once the strategy is in its final state, since the object as it stands is what the
  // sockets receive.
  function saved(user: User, strategy: UserStrategy): UserStrategy {
    userSockets.send(user, { type: 'strategy_saved', payload: strategy })
    return strategy
  }
}

/**
 * Tells a ready strategy (403) from an unknown id (404). Other users' strategies aren't searched,
 * so their ids give 404 too.
 */
function ownStrategy(user: User, id: string): UserStrategy {
  const strategy = strategiesOf(user).find((own) => own.id === id)
  if (strategy) return strategy
  if (REGISTRY.some(({ strategy_id }) => strategy_id === id)) {
    throw new GatewayError(403, 'Ready strategies belong to the platform and cannot be changed')
  }
  throw new GatewayError(404, 'Strategy not found')
}

/**
 * A name of spaces alone is refused. Entry rules are checked before exit rules and the first error
 * ends the check, so a client hears of one problem at a time.
 */
function checkFields({ name, parameters }: StrategyFields): void {
  if (!name?.trim()) throw invalidFields({ name: 'A strategy needs a name' })
  for (const { logic } of [...rulesIn(parameters, 'entry'), ...rulesIn(parameters, 'exit')]) {
    const { error } = validateLogicLocally(logic)
    if (error) throw invalidFields({ logic: `${logic || 'A rule'}: ${error}` })
  }
}

/**
 * For `entry` this reads `entry_conditions`. The cast checks nothing, so `logic` may be missing
 * from a rule.
 */
function rulesIn(parameters: Body | undefined, kind: 'entry' | 'exit'): { logic?: string }[] {
  return listIn(parameters?.[`${kind}_conditions`]) as { logic?: string }[]
}
