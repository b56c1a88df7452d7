/**
 * Converts values that are sent between the page and the main process. They are JSON, with marks for what JSON lacks:
 * times, errors, and "no value" in a list. Both functions are sent to the page as text, so they use nothing from
 * outside.
 */
export function pack(value: unknown): string {
  return JSON.stringify(value, function (this: Record<string, unknown>, key, plain) {
    const raw = this[key]
    if (raw instanceof Date) return { $time: raw.getTime() }
    if (raw instanceof Error)
      return { $error: raw.message, name: raw.name, stack: raw.stack, code: (raw as { code?: unknown }).code }
    return raw === undefined && Array.isArray(this) ? { $none: true } : plain
  })
}

export function unpack(text: string): unknown {
  return JSON.parse(text, (_key, value) => {
    if (Array.isArray(value)) return Array.from(value)
    if (value === null || typeof value !== 'object') return value
    if (typeof value.$time === 'number') return new Date(value.$time)
    if (typeof value.$error === 'string') {
      const error = new Error(value.$error)
      for (const name of ['name', 'stack']) Object.defineProperty(error, name, { value: value[name], writable: true })
      return value.code === undefined ? error : Object.assign(error, { code: value.code })
    }
    return value.$none === true ? undefined : value
  })
}
