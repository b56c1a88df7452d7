import { readFileSync, statSync } from 'node:fs'

/**
 * Returns a function that reads a file which people edit while the cloud runs. Edits take effect at the next call.
 * While the file is not a valid object, the last valid content counts, and the error is reported once.
 */
export function followJsonFile<Content extends object>(path: string, missing: Content): () => Content {
  let content = missing
  let seen = ''
  return () => {
    const file = statSync(path, { throwIfNoEntry: false })
    const state = file ? `${file.mtimeMs} ${file.size} ${file.ino}` : 'missing'
    if (state === seen) return content
    seen = state
    if (!file) return (content = missing)
    try {
      const read = JSON.parse(readFileSync(path, 'utf8'))
      if (!read || typeof read !== 'object' || Array.isArray(read)) throw new Error('it holds no JSON object')
      content = read
    } catch (error) {
      console.error(`${path} is not used until it is mended: ${(error as Error).message}`)
    }
    return content
  }
}
