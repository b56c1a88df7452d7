/** Names of tokens joined by "&&" and "||". "!" negates a token. The expression is read strictly from left to right. */
export type WhenExpression = string
export type WhenTokens = Readonly<Record<string, boolean>>

export function evaluateWhenExpression(tokens: WhenTokens, expression: WhenExpression | undefined): boolean {
  const words = expression?.split(' ').filter(Boolean) ?? []
  if (!words.length) return true
  const operand = (word: string) => (word.startsWith('!') ? !tokens[word.slice(1)] : !!tokens[word])
  let value = operand(words[0]!)
  for (let at = 1; at < words.length; at += 2) {
    const next = operand(words[at + 1]!)
    if (words[at] === '&&') value = value && next
    else if (words[at] === '||') value = value || next
    else throw new Error('Unexpected whenExpression operator')
  }
  return value
}
