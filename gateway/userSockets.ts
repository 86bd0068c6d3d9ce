import type { WebSocket } from '@fastify/websocket'
import type { User } from './users'

/** The code with which a socket is closed when its token or its address won't do. */
export const POLICY_VIOLATION = 1008

export function createUserSockets() {
  const owners = new Map<WebSocket, string>()
  return {
    add(user: User, socket: WebSocket): void {
      owners.set(socket, user.id)
      socket.on('close', () => owners.delete(socket))
    },
    send(user: User, message: object): void {
      for (const [socket, owner] of owners) {
        if (owner === user.id) socket.send(JSON.stringify(message))
      }
    },
  }
}

export type UserSockets = ReturnType<typeof createUserSockets>
