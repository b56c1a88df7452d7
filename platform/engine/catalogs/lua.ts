type Lua = string | number | boolean | null | Lua[] | { [name: string]: Lua }

const TOKENS =
  /\s*(?:(--[^\n]*)|([{}=,;]|\[|\])|"((?:[^"\\]|\\[\s\S])*)"|([A-Za-z_]\w*)|([-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?))/giy
const ESCAPED: Record<string, string> = { n: '\n', r: '\r', t: '\t' }

/**
 * Reads the table in a text such as `s = { Contrast2012 = 12 }`, with the names that Lightroom uses. Returns undefined
 * if it is damaged.
 */
export function readLua(text: string): Lua | undefined {
  const start = text.indexOf('{')
  if (start < 0) return undefined
  const tokens = new RegExp(TOKENS)
  tokens.lastIndex = start
  let sign: string | undefined
  let value: Lua | undefined
  const next = (): void => {
    const found = tokens.exec(text)
    if (found?.[1]) return void next()
    const [, , mark, quoted, word, number] = found ?? []
    sign = mark ?? word
    value =
      quoted !== undefined
        ? quoted.replace(/\\(\d{1,3}|[\s\S])/g, (_, code: string) =>
            /\d/.test(code) ? String.fromCharCode(Number(code)) : (ESCAPED[code] ?? code),
          )
        : number !== undefined
          ? Number(number)
          : word === 'true' || word === 'false'
            ? word === 'true'
            : word === 'nil'
              ? null
              : undefined
    if (!found) throw new SyntaxError('The table ends too early')
  }
  const readValue = (): Lua => {
    if (sign === '{') return readTable()
    if (value === undefined) throw new SyntaxError(`"${sign}" is no value`)
    const read = value
    next()
    return read
  }
  const readTable = (): Lua => {
    const list: Lua[] = []
    const named: Record<string, Lua> = {}
    next()
    while (sign !== '}') {
      let name: Lua | undefined
      if (sign === '[') {
        next()
        name = readValue()
        next() // ]
        next() // =
      } else if (value === undefined && sign !== '{') {
        name = sign!
        next()
        next()
      }
      const entry = readValue()
      if (name === undefined) list.push(entry)
      else named[String(name)] = entry
      if (sign === ',' || sign === ';') next()
    }
    if (tokens.lastIndex < text.length && /\S/.test(text.slice(tokens.lastIndex))) next()
    return list.length ? list : named
  }
  try {
    next()
    return readTable()
  } catch {
    return undefined
  }
}
