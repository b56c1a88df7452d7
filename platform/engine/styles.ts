import type { Database } from './database.ts'
import { makersStyles } from './develop/makers.ts'
import type { StyleModel } from './develop/style.ts'

export const builtInStyles = makersStyles.map(({ style }) => style)

/** Nothing: the style is not known, or has not learned anything yet. */
export function modelOf(database: Database, id: string): StyleModel | undefined {
  const makers = makersStyles.find(({ style }) => style.id === id)
  if (makers) return makers.model
  const own = database.get<{ model: string | null }>('select model from styles where id = ?', id)?.model
  return own ? JSON.parse(own) : undefined
}
