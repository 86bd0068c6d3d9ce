import { isRecord } from '@/core/utils/records'

type Fields = Record<string, unknown>

const LABEL = /^(?:✅)?\s*get_open_positions\s*:\s*/i
const LIST_NAMES = ['positions', 'open_positions', 'trades', 'open_trades', 'data']

/** What is said of a position after its heading, and how the brokers name it. */
const DETAILS: readonly [label: string, ...names: string[]][] = [
  ['size', 'units', 'size', 'quantity', 'lots'],
  ['entry', 'entry_price', 'averagePrice', 'price', 'open_price'],
  ['mark', 'current_price', 'currentPrice', 'mark_price'],
  ['SL', 'stop_loss', 'stopLoss', 'sl'],
  ['TP', 'take_profit', 'takeProfit', 'tp'],
  ['uPnL', 'unrealized_pl', 'unrealizedPL', 'pnl', 'unrealized_pnl'],
  ['opened', 'entry_time', 'openTime', 'opened_at', 'time'],
]

/**
 * The assistant's words as the user reads them. It may hand over the raw result of its tool for
 * open positions; that becomes a readable list, and every other text stays as it is.
 */
export function formatAssistantText(text: string): string {
  const isToolResult =
    /get_open_positions/i.test(text) ||
    (/^\s*\[\s*\{/.test(text) && /instrument|entry_price|unrealized/i.test(text))
  const positions = isToolResult ? parsePositions(text) : undefined
  return positions ? formatOpenPositionsText(positions) : text
}

/** The tool writes as a Python script does. */
function parsePositions(text: string): unknown[] | undefined {
  try {
    return positionsIn(JSON.parse(toJson(text.trim().replace(LABEL, ''))))
  } catch {
    return undefined
  }
}

const WORDS: Record<string, string> = { None: 'null', True: 'true', False: 'false' }

/** Quoted texts are matched first, so that their apostrophes and words stay as they are. */
function toJson(literal: string): string {
  return literal.replace(
    /"(?:\\.|[^"\\])*"|'((?:\\.|[^'\\])*)'|\b(?:None|True|False)\b/g,
    (token, quoted?: string) =>
      quoted === undefined
        ? (WORDS[token] ?? token)
        : JSON.stringify(quoted.replace(/\\(['"\\])/g, '$1')),
  )
}

function positionsIn(value: unknown): unknown[] | undefined {
  const list = isRecord(value) ? LIST_NAMES.map((name) => value[name]).find(Boolean) : value
  return Array.isArray(list) ? list : undefined
}

export function formatOpenPositionsText(value: unknown): string {
  const positions = positionsIn(value) ?? []
  if (positions.length === 0) return 'You currently have no open trades.'
  return [
    `You currently have ${positions.length} open trade(s):`,
    '',
    ...positions.map((position, index) =>
      isRecord(position)
        ? formatOnePosition(position, index + 1)
        : `${index + 1}. ${textOf(position)}`,
    ),
  ].join('\n')
}

function formatOnePosition(position: Fields, number: number): string {
  const pick = (...names: string[]) =>
    textOf(
      names
        .map((name) => position[name])
        .find((value) => ![undefined, null, ''].includes(value as null)),
    )
  const instrument = pick('instrument', 'symbol', 'pair').replaceAll('_', '/') || 'Unknown'
  const side = pick('side', 'direction', 'type').toUpperCase()
  const ticket = pick('ticket_id', 'trade_id', 'id', 'tradeID')
  const heading = [`${number}. ${instrument}`, side, ticket && `(#${ticket})`]
  const details = DETAILS.map(([label, ...names]) => [label, pick(...names)])
    .filter(([, value]) => value)
    .map((detail) => detail.join(' '))
    .join(' | ')
  return heading.filter(Boolean).join(' ') + (details && `\n   ${details}`)
}

const textOf = (value: unknown): string => {
  if (value === undefined) return ''
  return typeof value === 'string' ? value : JSON.stringify(value)
}
