/*
 * Stores the strategy editor's form in `localStorage` and finds it again. A save adds an entry
 * whose key holds the mode and the time. The search goes through the entries of one mode from
 * newest to oldest and takes the first that is readable, belongs to the present user and fits the
 * strategy. Failures of storage are logged, not thrown.
 */
import { useAlert } from '@/core/composables/useAlert'
import { useConfirm } from '@/core/composables/useConfirm'
import { sessionUserId } from '@/core/session'
import type { StrategyRecord } from '@/core/types/strategies'
import { toMilliseconds } from '@/core/utils/chartTime'
import { isRecord } from '@/core/utils/records'
import { strategyIdOf } from '../../utils/strategyRecord'
import type { StrategyEditorForm } from '../../utils/wizard/editorForm'

type Draft = Record<string, unknown>
export type EditorMode = 'create' | 'edit'

/**
 * Drafts stay in this browser until it is cleared. Each belongs to its user, and one of an edit to
 * its strategy; those without a mark are from before drafts had an owner.
 */
export function useDrafts() {
  const { showAlert } = useAlert()
  const { confirm } = useConfirm()

  function saveDraft(form: StrategyEditorForm, mode: EditorMode, strategy?: StrategyRecord): void {
    // A row's `key` is left out of the draft, so whoever loads one has to give its rows new keys.
    const withoutKey = ({ key: _, ...fields }: { key: number }) => fields
    const { indicators, conditions, ...parameters } = form.parameters
    // JSON leaves out fields that are `undefined`. A draft of a new strategy therefore has no
    // `strategyId`, and `isOfStrategy` relies on that.
    const draft = {
      ...form,
      parameters: {
        ...parameters,
        indicators: indicators.map(withoutKey),
        conditions: conditions.map(withoutKey),
      },
      savedAt: new Date().toISOString(),
      savedBy: sessionUserId.value,
      strategyId: strategy && strategyIdOf(strategy),
    }
    try {
      localStorage.setItem(`strategy_draft_${mode}_${Date.now()}`, JSON.stringify(draft))
      showAlert('Draft saved successfully!')
    } catch (error) {
      console.error('Failed to save draft:', error)
      showAlert('Failed to save draft')
    }
  }

  /** The newest draft that fits, once the user wants it back. */
  async function offerDraft(mode: EditorMode, strategy?: StrategyRecord): Promise<Draft | null> {
    // `null` means either that no draft fits or that the user declined; without a fitting draft he
    // is not asked.
    const draft = newestDraft(mode, strategy)
    const isWanted =
      draft !== undefined &&
      (await confirm({
        text: 'Found a saved draft. Load it?',
        action: 'Load draft',
        decline: 'Not now',
      }))
    return isWanted ? draft : null
  }

  return { saveDraft, offerDraft }
}

function newestDraft(mode: EditorMode, strategy?: StrategyRecord): Draft | undefined {
  try {
    const keys = Object.keys(localStorage).filter((key) =>
      key.startsWith(`strategy_draft_${mode}_`),
    )
    // Sorting as text gives the order of time because the stamps have equally many digits:
    // `Date.now()` has 13 until the year 2286.
    for (const key of keys.sort().reverse()) {
      const draft = readDraft(key)
      if (draft && isOwn(draft) && isOfStrategy(draft, strategy)) return draft
    }
  } catch (error) {
    console.error('Failed to load draft:', error)
  }
  return undefined
}

function readDraft(key: string): Draft | undefined {
  // Caught per entry, so that one damaged draft does not end the search for an older one.
  try {
    const draft: unknown = JSON.parse(localStorage.getItem(key) ?? '')
    return isRecord(draft) && isRecord(draft.parameters) ? draft : undefined
  } catch (error) {
    console.error('Failed to load draft:', error)
    return undefined
  }
}

/** An edit that was stored since then would be undone by an older draft. */
function isOfStrategy({ strategyId, savedAt }: Draft, strategy?: StrategyRecord): boolean {
  if (!strategy) return strategyId === undefined
  // Missing times speak for the draft: an unknown change counts as 0 and an unknown save as
  // `Infinity`. A draft saved at 10:00 is outdated once the strategy was changed at 10:05.
  const changedAt = toMilliseconds(strategy.updatedAt ?? strategy.updated_at) ?? 0
  const isOutdated = (toMilliseconds(savedAt) ?? Infinity) < changedAt
  return String(strategyId) === String(strategyIdOf(strategy)) && !isOutdated
}

/**
 * A draft saved without a session carries `null`, so it fits when again nobody is signed in.
 */
const isOwn = ({ savedBy }: Draft) => savedBy === undefined || savedBy === sessionUserId.value
