/*
 * Gives log entries their shape and numbers the levels by severity, so that they can be compared.
 */
import type { PlainData } from './plainData'

export enum LogLevel {
  DEBUG = 0,
  INFO = 1,
  WARNING = 2,
  ERROR = 3,
}

export interface LogEntry {
  timestamp: Date
  level: LogLevel
  module: string
  message: string
  data?: PlainData
  tags: string[]
}

export type LogListener = (entry: LogEntry) => void

export function isLogLevel(value: unknown): value is LogLevel {
  // A numeric enum also maps numbers back to names, so 3 finds one and 7 doesn't. The type check
  // is needed because the name `DEBUG` would be found as well.
  return typeof value === 'number' && LogLevel[value] !== undefined
}
