/** What a token may do in a formula: join two values, stand before one, be one, … */
export type TokenRole =
  'infix' | 'sign' | 'prefix' | 'value' | 'variable' | 'function' | 'open' | 'close' | 'comma'

export interface Token {
  role: TokenRole
  text: string
}

/**
 * In lower case, because a word is lowered before it is looked up here.
 */
export const CONDITION_FUNCTIONS = [
  'prev',
  'crosses_above',
  'cross_above',
  'crosses_below',
  'cross_below',
]

/**
 * Sticky, so that a match must begin right where the last one ended. The lookahead refuses `30abc`
 * as a whole instead of reading 30 and then a name, and `<=` stands before `<` so that it isn't
 * split.
 */
const TOKEN =
  /\s*(?:([A-Za-z_]\w*)|((?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?)(?!\w)|(<=|>=|==|!=|&&|\|\||[<>!+\-*/%(),]))/y

const SYMBOL_ROLES: Record<string, TokenRole> = {
  '!': 'prefix',
  '+': 'sign',
  '-': 'sign',
  '(': 'open',
  ')': 'close',
  ',': 'comma',
}

/**
 * Only these spellings join or negate: `And` becomes a variable, and the grammar then misses an
 * operator before it.
 */
const WORD_ROLES: Record<string, TokenRole> = {
  AND: 'infix',
  and: 'infix',
  OR: 'infix',
  or: 'infix',
  NOT: 'prefix',
  not: 'prefix',
}

/** The tokens of a formula, or what stands where none can begin. */
export function readTokens(formula: string): { tokens: Token[]; fault?: string } {
  // A blank at the end would otherwise keep the loop going and be reported as unreadable.
  const text = formula.trimEnd()
  const tokens: Token[] = []
  // The expression is shared by all calls and remembers its position, which a completed run leaves
  // at the end of its text.
  TOKEN.lastIndex = 0
  while (TOKEN.lastIndex < text.length) {
    const start = TOKEN.lastIndex
    const match = TOKEN.exec(text)
    if (!match) return { tokens, fault: describeUnreadable(text.slice(start).trimStart()) }
    const [, word, number, symbol = ''] = match
    if (word) tokens.push({ role: wordRole(word, text.slice(TOKEN.lastIndex)), text: word })
    else if (number) tokens.push({ role: 'value', text: number })
    else tokens.push({ role: SYMBOL_ROLES[symbol] ?? 'infix', text: symbol })
  }
  return { tokens }
}

function wordRole(word: string, rest: string): TokenRole {
  // A plain lookup would also find inherited properties, for a variable named `constructor` for
  // one.
  if (Object.hasOwn(WORD_ROLES, word)) return WORD_ROLES[word] as TokenRole
  const lower = word.toLowerCase()
  if (lower === 'true' || lower === 'false') return 'value'
  return CONDITION_FUNCTIONS.includes(lower) && /^\s*\(/.test(rest) ? 'function' : 'variable'
}

function describeUnreadable(rest: string): string {
  if (rest.startsWith('=')) return '“=” does not compare, use =='
  const number = /^\.?\d\w*/.exec(rest)
  // Spreading takes a whole code point, so an emoji isn't cut in half.
  return number ? `“${number[0]}” is neither a number nor a name` : `unexpected “${[...rest][0]}”`
}
