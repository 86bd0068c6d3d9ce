import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { setTimeout as wait } from 'node:timers/promises'

export interface Fault {
  method?: string
  /** The whole path without its query, or an expression that matches it. */
  path: string | RegExp
  delayMs?: number
  /** Answer with this instead; without a body there is a `detail` that names the status. */
  status?: number
  body?: unknown
  /** Close the connection without an answer. */
  dropConnection?: boolean
  /** Never answer. */
  hang?: boolean
  /** Strike only after the request was carried out: the order is placed, its answer gets lost. */
  afterwards?: boolean
  /** How many requests it strikes; all of them when left out. */
  times?: number
}

const pathOf = (request: FastifyRequest) => request.url.split('?')[0] ?? ''

/** Lets tests make any route slow, fail, fall silent or answer otherwise. */
export function createFaults(app: FastifyInstance) {
  let faults: Fault[] = []

  const remove = (fault: Fault) => {
    faults = faults.filter((other) => other !== fault)
  }

  function take(request: FastifyRequest, afterwards: boolean): Fault | undefined {
    const path = pathOf(request)
    const fault = faults.find(
      (candidate) =>
        (candidate.afterwards ?? false) === afterwards &&
        (candidate.method ?? request.method).toUpperCase() === request.method &&
        (typeof candidate.path === 'string' ? candidate.path === path : candidate.path.test(path)),
    )
    if (fault?.times !== undefined && --fault.times <= 0) remove(fault)
    return fault
  }

  /** True when the connection now belongs to the fault. */
  async function interrupt(fault: Fault, request: FastifyRequest): Promise<boolean> {
    if (fault.delayMs) await wait(fault.delayMs)
    if (fault.dropConnection) request.raw.socket.destroy()
    return !!fault.dropConnection || !!fault.hang
  }

  const replaces = (fault: Fault) => fault.status !== undefined || fault.body !== undefined
  const bodyOf = ({ status, body }: Fault) => body ?? { detail: `Simulated failure ${status}` }

  app.addHook('onRequest', async (request: FastifyRequest, reply: FastifyReply) => {
    const fault = take(request, false)
    if (!fault) return
    if (await interrupt(fault, request)) return reply.hijack()
    if (replaces(fault)) return reply.code(fault.status ?? 200).send(bodyOf(fault))
  })

  app.addHook('onSend', async (request: FastifyRequest, reply: FastifyReply, payload) => {
    const fault = take(request, true)
    if (!fault) return payload
    if (await interrupt(fault, request)) return new Promise(() => {})
    if (!replaces(fault)) return payload
    reply.code(fault.status ?? 200).type('application/json')
    return JSON.stringify(bodyOf(fault))
  })

  return {
    /** Sets a fault; the first that fits a request strikes. Returns what takes it back. */
    add(fault: Fault): () => void {
      const own = { ...fault }
      faults.push(own)
      return () => remove(own)
    },
    clear() {
      faults = []
    },
  }
}

export type Faults = ReturnType<typeof createFaults>
