import type { Token } from './tokens'

/**
 * The first fault in the order of a formula's tokens. Values and what joins them take turns;
 * `open` holds the brackets that are still open, so that depth costs no call stack.
 */
export function grammarFault(tokens: Token[]): string | undefined {
  const open: ('group' | 'call')[] = []
  let needsValue = true
  for (const [index, { role, text }] of tokens.entries()) {
    const before = tokens[index - 1]
    if (needsValue) {
      if (role === 'value' || role === 'variable') needsValue = false
      else if (role === 'open') open.push(before?.role === 'function' ? 'call' : 'group')
      else if (role === 'close' && isEmptyCall(tokens, index)) {
        open.pop()
        needsValue = false
      } else if (role !== 'prefix' && role !== 'sign' && role !== 'function') {
        return `a value is missing before “${text}”`
      }
    } else if (role === 'infix' || role === 'sign') needsValue = true
    else if (role === 'close' && open.length) open.pop()
    else if (role === 'comma' && open.at(-1) === 'call') needsValue = true
    else if (role === 'comma' || role === 'close') return `unexpected “${text}”`
    else return `an operator is missing between “${before?.text}” and “${text}”`
  }
  if (needsValue) return `a value is missing after “${tokens.at(-1)?.text}”`
  return open.length ? 'a bracket is not closed' : undefined
}

const isEmptyCall = (tokens: Token[], closing: number) =>
  tokens[closing - 1]?.role === 'open' && tokens[closing - 2]?.role === 'function'
