import { parseLenientJson, withoutCodeFence } from './replyTags'

/** The first JSON object or list in an assistant's words; undefined when there is none to read. */
export function readJsonObject(text: string): unknown {
  const candidate = firstObject(text) ?? withoutCodeFence(text)
  if (!/^[[{]/.test(candidate)) return undefined
  try {
    return parseLenientJson(candidate)
  } catch (error) {
    console.warn('[AskAI] Failed to parse a suggestion:', error, text.slice(0, 240))
    return undefined
  }
}

/** From the first brace to the one that closes it; braces within strings don't count. */
function firstObject(text: string): string | undefined {
  const start = text.indexOf('{')
  let depth = 0
  for (const { 0: token, index } of text.slice(start).matchAll(/"(?:\\.|[^"\\])*"|[{}]/g)) {
    if (token === '{') depth++
    if (token === '}' && --depth === 0) return text.slice(start, start + index + 1)
  }
  return undefined
}
