import { gateway } from './gateway'

export const optimizerService = {
  /** Answers with the result, or with the id of a job that goes on in the background. */
  async optimizeStrategy(directive: object): Promise<unknown> {
    return gateway.post('/api/v1/tools/optimize-strategy', directive)
  },

  async optimizeBatch(directives: object): Promise<unknown> {
    return gateway.post('/api/v1/tools/optimize-batch', directives)
  },

  async optimizerStatus(jobId: string): Promise<unknown> {
    return gateway.get('/api/v1/tools/optimizer-status', { job_id: jobId })
  },

  async acceptOptimization(jobId: string): Promise<unknown> {
    return gateway.post('/api/v1/tools/optimize-strategy/accept', { job_id: jobId })
  },

  async rejectOptimization(jobId: string): Promise<unknown> {
    return gateway.post('/api/v1/tools/optimize-strategy/reject', { job_id: jobId })
  },
}
