/*
 * Keeps one queue of notices in module state: a reactive list for display and, beside it, a map
 * from a notice's key to the function behind its button. The ways of adding a notice all end in
 * `showNotification`, which first clears the key, then adds the entry and starts its timer.
 * Removal by id or by key goes through `removeByActionKey`, so the list and the map stay in step.
 */
import { readonly, ref } from 'vue'
import { bindToSession } from '@/core/session'

export type NotificationType = 'success' | 'error' | 'warning' | 'info'

export interface AppNotification {
  id: string
  type: NotificationType
  title: string
  message: string
  /** In milliseconds; 0 for a sticky notice. */
  duration: number
  timestamp: Date
  sticky: boolean
  actionLabel?: string
  actionKey: string
}

export interface NotificationOptions {
  sticky?: boolean
  actionLabel?: string
  /** A notice replaces an earlier one of the same key. */
  actionKey?: string
  onAction?: () => void
}

/** Notices of the optimisation job have a banner of their own. */
export const OPTIMIZER_JOB_NOTICE_KEY = 'optimizer_job_notice'

const DEFAULT_DURATION = 5000

const defaultTitles: Record<NotificationType, string> = {
  success: 'Success',
  error: 'Error',
  warning: 'Warning',
  info: 'Information',
}

const notifications = ref<AppNotification[]>([])
const actionHandlers = new Map<string, () => void>()

function showNotification(
  message: string,
  type: NotificationType = 'info',
  title?: string,
  duration: number = DEFAULT_DURATION,
  options: NotificationOptions = {},
): string {
  // Removing first also drops the old handler; a replacement without `onAction` would otherwise
  // run the action of the notice before it.
  if (options.actionKey) removeByActionKey(options.actionKey)
  if (options.actionKey === OPTIMIZER_JOB_NOTICE_KEY) return ''

  // The random part keeps notices of the same millisecond apart. It can be short, as 0.5 is "0.i"
  // in base 36, and is then padded to "i00000".
  const id = `${Date.now()}_${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`
  const sticky = Boolean(options.sticky) || duration === 0
  // Without a key of its own a notice is filed under its id, so removal by key hits it alone.
  const actionKey = options.actionKey || id
  notifications.value.push({
    id,
    type,
    title: title || (defaultTitles[type] ?? 'Notification'),
    message,
    duration: sticky ? 0 : duration,
    timestamp: new Date(),
    sticky,
    actionLabel: options.actionLabel,
    actionKey,
  })
  if (options.onAction) actionHandlers.set(actionKey, options.onAction)
  // The timer is not cancelled when the notice goes early. It holds the id rather than the key, so
  // it can't take away a successor.
  if (!sticky && duration > 0) setTimeout(() => removeNotification(id), duration)
  return id
}

const showAs =
  (type: NotificationType) =>
  (message: string, title?: string, duration?: number, options?: NotificationOptions): string =>
    showNotification(message, type, title, duration, options)

function removeNotification(id: string): void {
  const notice = notifications.value.find((candidate) => candidate.id === id)
  if (notice) removeByActionKey(notice.actionKey)
}

function removeByActionKey(actionKey: string): void {
  actionHandlers.delete(actionKey)
  notifications.value = notifications.value.filter((notice) => notice.actionKey !== actionKey)
}

function runAction(notice: Pick<AppNotification, 'id' | 'actionKey'>): void {
  // Running the action leaves the notice in the queue; a handler that wants it gone has to remove
  // it.
  actionHandlers.get(notice.actionKey || notice.id)?.()
}

function clearAllNotifications(): void {
  notifications.value = []
  actionHandlers.clear()
}

// What was told to one user is none of the next one's business.
bindToSession('notifications', { clear: clearAllNotifications })

const queue = {
  notifications: readonly(notifications),
  showNotification,
  showSuccess: showAs('success'),
  showError: showAs('error'),
  showWarning: showAs('warning'),
  showInfo: showAs('info'),
  removeNotification,
  removeByActionKey,
  runAction,
  clearAllNotifications,
}

/** What screens pass that name a notice by a record. */
export interface Toast {
  title?: string
  text?: string
  type?: NotificationType | 'warn'
}

export function notify({ title, text = '', type = 'info' }: Toast): void {
  showNotification(text, type === 'warn' ? 'warning' : type, title)
}

/** The application's one queue of notices; the root layout shows it on every screen. */
export function useNotification(): typeof queue {
  return queue
}
