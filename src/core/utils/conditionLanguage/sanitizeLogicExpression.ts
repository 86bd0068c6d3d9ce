/**
 * A formula without what doesn't belong to it: the words of a direction, which a rule's action
 * holds, and one AND or OR that joins nothing at either end.
 */
export function sanitizeLogicExpression(text: string | null | undefined): string {
  return (text ?? '')
    .replace(/\b(?:BUY|SELL|LONG|SHORT)\b/gi, '')
    .replace(/\s{2,}/g, ' ')
    .replace(/\s(?:AND|OR)\s*$/i, '')
    .replace(/^\s*(?:AND|OR)\s/i, '')
    .trim()
}
