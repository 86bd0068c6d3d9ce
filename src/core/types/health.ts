/** What the gateway says about one of its parts. */
export interface HealthReply {
  /** "healthy" or "success" when all is well. */
  status?: string
  details?: unknown
  services?: unknown
}
