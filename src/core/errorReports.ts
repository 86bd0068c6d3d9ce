/*
 * Passes errors that nobody caught to `consoleLogger`, from the window's events for scripts and
 * promises and from Vue's handler for components. Both functions only install handlers, so they
 * have to run before the code whose errors they should see. Reports carry a timestamp and, where a
 * real `Error` was thrown, its stack.
 */
import type { App, ComponentPublicInstance } from 'vue'
import type { Router } from 'vue-router'
import { consoleLogger } from './services/consoleLogger'

const now = () => new Date().toISOString()
/**
 * JavaScript can throw or reject with a plain string or nothing at all, which has no stack to
 * read.
 */
const stackOf = (error: unknown) => (error instanceof Error ? error.stack : undefined)

export function reportUncaughtErrors(): void {
  window.addEventListener('error', (event) => {
    const error = event.error as unknown
    consoleLogger.logError('Uncaught Script Error', {
      message: event.message,
      filename: event.filename,
      lineno: event.lineno,
      colno: event.colno,
      error,
      stack: stackOf(error),
      timestamp: now(),
    })
  })
  window.addEventListener('unhandledrejection', (event) => {
    const reason = event.reason as unknown
    consoleLogger.logError('Unhandled Promise Rejection', {
      reason,
      promise: Object.prototype.toString.call(event.promise),
      stack: stackOf(reason),
      timestamp: now(),
    })
  })
}

/** An error in one component is reported, and the rest of the application goes on. */
export function reportComponentErrors(app: App, router: Router): void {
  app.config.errorHandler = (error, instance, info) => {
    // While a navigation is still under way this is the page being left, not the one being opened.
    const { path, name, params } = router.currentRoute.value
    const route = { path, name, params }
    console.error('Vue Error:', error)
    console.error('Component:', nameOf(instance) ?? 'Unknown component')
    console.error('Error Info:', info)
    console.error('Error Stack:', stackOf(error))
    console.error('Current Route:', route)

    const report = { error, info, stack: stackOf(error), route, timestamp: now() }
    // Vue may have no component to name, and the details below can't be read without one.
    if (!instance) {
      consoleLogger.logError('Vue Error', report)
      return
    }
    // Names only: the values can be a user's account figures.
    const component = {
      name: nameOf(instance) ?? 'Unnamed',
      props: Object.keys(instance.$props),
      data: Object.keys(instance.$data),
      parentComponent: nameOf(instance.$parent) ?? 'No parent',
    }
    console.log('Component Details:', component)
    consoleLogger.logError('Vue Component Error', { ...report, component })
  }
}

function nameOf(instance: ComponentPublicInstance | null): string | undefined {
  // Vue's compiler puts a single-file component's file name in `__name`, which serves when no
  // explicit `name` is set.
  const options = instance?.$options as { name?: string; __name?: string } | undefined
  return options?.name ?? options?.__name
}
