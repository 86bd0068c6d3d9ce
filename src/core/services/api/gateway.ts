import type { AxiosInstance, AxiosRequestConfig } from 'axios'
import { apiClient, brokerApiClient } from './client'

export type Gateway = ReturnType<typeof createGateway>

/** A client's requests, each resolving with the body of the reply. */
export function createGateway(client: AxiosInstance) {
  return {
    async get<T>(path: string, params?: object, options?: AxiosRequestConfig): Promise<T> {
      return (await client.get<T>(path, { params, ...options })).data
    },
    async post<T>(path: string, body?: unknown, options?: AxiosRequestConfig): Promise<T> {
      return (await client.post<T>(path, body, options)).data
    },
    async put<T>(path: string, body?: unknown, options?: AxiosRequestConfig): Promise<T> {
      return (await client.put<T>(path, body, options)).data
    },
    async delete<T>(path: string, params?: object, options?: AxiosRequestConfig): Promise<T> {
      return (await client.delete<T>(path, { params, ...options })).data
    },
  }
}

export const gateway = createGateway(apiClient)
export const brokerGateway = createGateway(brokerApiClient)

/**
 * Writes values into a path: route`/api/v1/strategies/${id}`. Ids are typed by users and come out
 * of storage; none may lead to another route than the one that is written here.
 */
export function route(texts: TemplateStringsArray, ...values: (string | number)[]): string {
  return String.raw({ raw: texts }, ...values.map(toSegment))
}

function toSegment(value: string | number): string {
  const text = String(value ?? '')
  // "." and ".." walk through the path in any encoding.
  if (['', '.', '..'].includes(text.trim())) throw new Error('The request lacks a valid id.')
  return encodeURIComponent(text)
}
