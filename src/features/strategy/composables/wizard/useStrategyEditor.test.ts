/*
 * Drives the whole editor through its public methods, with the gateway replaced by a function that
 * answers requests. Each case opens its editors with openEditor, acts as the user would and
 * compares the rules as plain strings. The confirm dialog and localStorage are shared between
 * editors, so cases that open several of them can pass a draft from one to the next. Answers of
 * the gateway arrive later, which is why checks that depend on them are repeated until they hold.
 */
import { effectScope } from 'vue'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { useConfirm } from '@/core/composables/useConfirm'
import { answerRequests } from '@/core/services/api/answerRequests.fixture'
import { apiClient } from '@/core/services/api/client'
import type { StrategyRecord } from '@/core/types/strategies'
import { strategyTemplates } from '../../utils/wizard/templates'
import { useStrategyEditor, type EditorHost } from './useStrategyEditor'

beforeEach(() => {
  // Drafts lie in localStorage, and one left by an earlier case would raise a question in the
  // next.
  localStorage.clear()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  answerRequests(apiClient, ({ body }) => {
    const { logic } = body as { logic: string }
    return logic.includes('moon')
      ? { valid: false, error: 'Unknown variable moon' }
      : { valid: true }
  })
})

function openEditor(host: Partial<EditorHost> = {}) {
  // The composables create computed values, a watcher and a timer; stopping the scope ends them
  // with the test.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const editor = scope.run(() =>
    useStrategyEditor({
      mode: 'create',
      strategy: () => null,
      knownStrategies: () => [],
      ...host,
    }),
  )!
  // Not awaited: a stored strategy is filled in before the first await, so its rules can be read
  // as soon as this returns.
  void editor.initializeFormData()
  const rules = () =>
    [...editor.entryRules.value, ...editor.exitRules.value].map(({ type, action, logic }) =>
      [type, action, logic].join(' '),
    )
  // `form` is the parameters object of this moment. Loading a template or a draft puts another in
  // its place, so cases that do so read editor.formData instead.
  return { editor, rules, form: editor.formData.parameters }
}

/**
 * Retries the check until it no longer throws, for ten seconds at most.
 */
const eventually = (check: () => void) => vi.waitFor(check, 10_000)

const template = (id: string) => strategyTemplates.find((one) => one.id === id)!

it.each([
  [
    'rsi-oversold',
    [
      'entry BUY rsi_value_0 < 30',
      'entry SELL rsi_value_0 > 70',
      'exit SELL rsi_value_0 > 70',
      'exit BUY rsi_value_0 < 30',
    ],
  ],
  ['golden-cross', ['entry BUY sma_value_0 > sma_value_1', 'exit SELL sma_value_0 < sma_value_1']],
  [
    'bollinger-breakout',
    [
      'entry BUY close > bb_upper_0',
      'entry SELL close < bb_lower_0',
      'exit SELL close <= bb_middle_0',
      'exit BUY close >= bb_middle_0',
    ],
  ],
])('turns the template %s into a strategy that can be saved', (id, expected) => {
  const { editor, rules } = openEditor()
  editor.loadTemplate(template(id))
  expect(rules()).toEqual(expected)
  expect(editor.openPreviewStep()).toBe(true)
  const { parameters } = editor.prepareSave()!
  // Counts the expected lines that begin with “entry”: two for rsi-oversold, one for golden-cross.
  expect(parameters.entry_conditions).toHaveLength(
    expected.filter((rule) => /^entry/.test(rule)).length,
  )
  // Row keys serve the form alone and must not reach the saved body.
  expect(JSON.stringify(parameters)).not.toContain('"key"')
})

it('lets formulas follow their indicators, and says when one is gone', () => {
  const { editor, rules, form } = openEditor()
  editor.addIndicator('rsi', { period: 14 })
  editor.addIndicator('ema', { period: 20 })
  const own = editor.addEntryCondition()
  editor.addEntryCondition()
  // This rule becomes the user's, while the second keeps its placed formula. Removing rsi
  // therefore renumbers the first and builds the second anew from ema alone.
  editor.editFormula(own, 'close > ema_value_1 OR rsi_value_0 < 20')
  editor.removeIndicator(form.indicators[0]!)
  expect(rules().slice(0, 2)).toEqual([
    'entry BUY close > ema_value_0 OR rsi_value_removed < 20',
    'entry BUY crosses_above(close, ema_value_0)',
  ])
  expect(editor.formulaError(own)).toBe('No indicator of this strategy gives “rsi_value_removed”')
})

it('replaces formulas of the user only when he agrees', async () => {
  const { editor, rules } = openEditor()
  editor.addIndicator('rsi', {})
  editor.addIndicator('adx', {})
  editor.editFormula(editor.addEntryCondition(), 'close > 1')
  const { answer } = useConfirm()
  for (const [isAgreed, rule] of [
    [false, 'entry BUY close > 1'],
    [true, 'entry BUY rsi_value_0 < 30 OR adx_value_1 > 25'],
  ] as const) {
    // Runs up to the open question before it returns its promise, so the answer has to come
    // between the call and the await.
    const chosen = editor.chooseComboLogic('OR')
    answer(isAgreed)
    // After the refusal the rule still belongs to the user, so the second round asks again
    // although OR is already chosen.
    await chosen
    expect(rules()[0]).toBe(rule)
  }
})

it('writes "2 of 3 must agree" out', () => {
  const { editor, rules, form } = openEditor()
  for (const name of ['rsi', 'adx', 'stoch']) editor.addIndicator(name, {})
  // Set directly, without a refresh, so it has to come before the rule is added and its formula
  // placed. Three indicators taken two at a time give three AND pairs, joined by OR.
  form.combo_logic = 'MIN_AGREE'
  editor.addEntryCondition()
  expect(rules()[0]).toBe(
    'entry BUY (rsi_value_0 < 30 AND adx_value_1 > 25) OR (rsi_value_0 < 30 AND stoch_k_2 < 20) OR (adx_value_1 > 25 AND stoch_k_2 < 20)',
  )
})

it('puts a suggested formula into the rule that was worked on, whatever happens to others', () => {
  const { editor, rules } = openEditor()
  editor.addIndicator('rsi', {})
  editor.addEntryCondition()
  const sell = editor.addEntryCondition()
  editor.onEntryActionChange(sell, 'SELL')
  editor.toggleAISidebar('entry', sell)
  // Suggestions may be objects, bare names or rubbish such as null; the last must not spoil the
  // others.
  editor.handleApplyIndicators([{ name: 'ema' }, 'macd', null])
  // The leading SELL and the loose AND are taken off. Otherwise the AND appended next would stand
  // there twice.
  editor.handleApplyExpression('SELL close < ema_value_0 AND')
  editor.appendToTarget('entry', 'AND')
  expect(rules()[1]).toBe('entry SELL close < ema_value_0 AND')
  editor.toggleAISidebar('exit', editor.exitSideEditors.value[1])
  editor.handleApplyExpression('close > 2')
  expect(rules().slice(2)).toEqual([expect.stringMatching(/^exit SELL/), 'exit BUY close > 2'])
})

it('saves nothing that the gateway refuses, yet keeps what is stored already', async () => {
  const stored: StrategyRecord = {
    id: 7,
    name: 'Old',
    parameters: {
      indicators: [{ name: 'sma', period: 250 }],
      entry_conditions: [{ action: 'BUY', logic: 'moon > 1' }],
      exit_conditions: [
        { action: 'SELL', logic: 'close < 1' },
        { action: 'SELL', logic: 'close < sma_value_0' },
        { action: 'BUY', logic: 'close > 9' },
      ],
    },
  }
  // Compared at the end, to prove that editing the form never writes into the stored record.
  const before = JSON.stringify(stored)
  const { editor, rules } = openEditor({ mode: 'edit', strategy: () => stored })
  // The two SELL exits become one rule joined by OR. The BUY exit has no SELL entry to close, so
  // it lands in droppedExits.
  expect(rules().slice(1)).toEqual(['exit SELL close < 1 OR close < sma_value_0'])
  expect(editor.droppedExits.value.map(({ logic }) => logic)).toEqual(['close > 9'])
  await eventually(() => expect(editor.formulaError(editor.entryRules.value[0]!)).toBeTruthy())
  // The gateway has refused “moon > 1” by now, yet an unchanged stored formula does not block the
  // preview.
  expect(editor.openPreviewStep()).toBe(true)
  expect(editor.prepareSave()?.name).toBe('Old')

  editor.exitPreviewStep()
  editor.editFormula(editor.entryRules.value[0]!, 'moon > 2')
  // Ends the typing pause at once, so the gateway is asked without waiting for the timer.
  editor.finishTyping()
  // The preview is judged by the refusals known at the call, hence the retries until the answer is
  // in.
  await eventually(() => expect(editor.openPreviewStep()).toBe(false))
  expect(editor.validationErrors.value).toEqual([
    { field: 'condition-0', message: 'Entry Condition 1: Unknown variable moon', step: 2 },
  ])
  expect(JSON.stringify(stored)).toBe(before)
})

it('follows the stored strategy until the user changes something', () => {
  const version = (period: number): StrategyRecord => ({
    id: 7,
    name: 'Trend',
    parameters: {
      indicators: [{ name: 'sma', parameters: { period } }],
      entry_conditions: [{ action: 'BUY', logic: 'close > sma_value_0' }],
      exit_conditions: [{ action: 'SELL', logic: 'close < sma_value_0' }],
    },
  })
  let stored = version(20)
  const { editor } = openEditor({ mode: 'edit', strategy: () => stored })
  const follow = (period: number) => {
    // The host hands out the strategy through a function, so a new object here is what the editor
    // sees next.
    stored = version(period)
    editor.followStoredStrategy()
    const [indicator] = editor.formData.parameters.indicators
    return [indicator?.parameters.period, editor.isOutdated.value]
  }
  expect(follow(30)).toEqual([30, false])
  editor.formData.name = 'Mine'
  // The stored content is still the one that was opened, so nothing is outdated although the name
  // differs. Only period 40 is news: the form keeps 30 and the flag goes up.
  expect(follow(30)).toEqual([30, false])
  expect(follow(40)).toEqual([30, true])
})

it('judges a formula only by the answer about it', async () => {
  const answers: ((reply: unknown) => void)[] = []
  // Holds every request open, so that the case can choose the order of the answers.
  answerRequests(apiClient, () => new Promise((resolve) => answers.push(resolve)))
  const { editor } = openEditor()
  const rule = editor.addEntryCondition()
  for (const formula of ['moon > 1', 'close > 1']) {
    editor.editFormula(rule, formula)
    editor.finishTyping()
  }
  await eventually(() => expect(answers).toHaveLength(2))
  // The newer formula is answered first and the refusal of the older one comes last; it must not
  // fall on the text now in the rule.
  answers[1]?.({ valid: true })
  answers[0]?.({ valid: false, error: 'Unknown variable moon' })
  await eventually(() => expect(editor.formulaError({ logic: 'moon > 1' })).toBeTruthy())
  expect(editor.formulaError(rule)).toBeUndefined()
})

it('offers the newest draft of the same strategy, and nothing else that lies there', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { answer, question } = useConfirm()
  const { editor } = openEditor()
  editor.loadTemplate(template('macd-momentum'))
  // Fixes the clock, because the time becomes part of the draft's storage key.
  vi.spyOn(Date, 'now').mockReturnValue(1_700_000_000_000)
  editor.saveDraft()
  vi.restoreAllMocks()
  // Newer by its key but without a draft inside, so it has to be passed over for the older one.
  localStorage.setItem('strategy_draft_create_1800000000000', 'null')
  expect(localStorage.getItem('strategy_draft_create_1700000000000')).not.toContain('"key"')

  // A draft from creating must not be offered to someone who edits a strategy.
  openEditor({ mode: 'edit', strategy: () => ({ id: 1, name: 'Other' }) })
  expect(question.value).toBeNull()
  const { editor: next, rules } = openEditor()
  expect(question.value?.text).toBe('Found a saved draft. Load it?')
  answer(true)
  await eventually(() => expect(next.formData.name).toBe('MACD Momentum Strategy'))
  expect(rules()).toHaveLength(4)
})

it.each([
  ['2020-01-01', 'Found a saved draft. Load it?'],
  ['2100-01-01', undefined],
])('offers the draft of an edit unless the strategy changed since: %s', (updatedAt, question) => {
  const strategy = () => ({ id: 3, name: 'Mine', updatedAt })
  // Saved at the present time, which lies between the two values of updatedAt: the first strategy
  // is older than its draft, the second newer.
  openEditor({ mode: 'edit', strategy }).editor.saveDraft()
  openEditor({ mode: 'edit', strategy })
  expect(useConfirm().question.value?.text).toBe(question)
  // Closes the shared question, which would otherwise still be open in the next case.
  useConfirm().answer(false)
})
