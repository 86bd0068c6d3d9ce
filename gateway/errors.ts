/*
 * Gives refusals and failures one form, an object with `detail`. Code anywhere in a request throws
 * a GatewayError, and sendError turns it, a failed schema check or an unexpected error into the
 * answer.
 */
import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify'

interface FieldProblem {
  loc: string[]
  msg: string
}

/** A refusal: its status, and the explanation that clients find under `detail`. */
export class GatewayError extends Error {
  constructor(
    readonly status: number,
    readonly detail: string | FieldProblem[],
  ) {
    super(typeof detail === 'string' ? detail : detail.map(({ msg }) => msg).join('; '))
  }
}

/** A request whose content does not do; `problems` gives a message for each field at fault. */
export function invalidFields(problems: Record<string, string>): GatewayError {
  const detail = Object.entries(problems).map(([field, msg]) => ({ loc: ['body', field], msg }))
  return new GatewayError(422, detail)
}

export function sendError(
  error: FastifyError | GatewayError,
  request: FastifyRequest,
  reply: FastifyReply,
) {
  if (error instanceof GatewayError) {
    return reply.code(error.status).send({ detail: error.detail })
  }
  if (error.validation) {
    const detail = error.validation.map(({ instancePath, params, message = 'is not valid' }) => {
      const missing = typeof params.missingProperty === 'string' ? params.missingProperty : ''
      // A wrong value is located by its path, so /email gives email. A missing field has an empty
      // path and is named in the params instead.
      const field = instancePath.slice(1) || missing
      return { loc: [error.validationContext ?? 'body', field], msg: `${field} ${message}`.trim() }
    })
    return reply.code(422).send({ detail })
  }
  const status = error.statusCode ?? 500
  // Below 500 the message helps the client. Other errors may reveal internals, so their details go
  // to the console alone.
  if (status < 500) return reply.code(status).send({ detail: error.message })
  console.error(`${request.method} ${request.url.split('?')[0]} failed:`, error)
  return reply.code(status).send({ detail: 'Internal server error' })
}
