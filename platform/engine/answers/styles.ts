import type { EngineStyle } from '../contract.ts'
import { allStyles, beginStyle, builtInStyles, freeName } from '../develop/styles.ts'
import type { Engine } from '../engine.ts'
import { text } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'
import type { Answers } from '../requests/router.ts'

/** Answers questions about styles. The maker's cannot be changed, but photographers can create their own. */
export function answerStyles({ database }: Engine): Answers {
  return {
    listStyles: () => allStyles(database),

    createStyle({ query }) {
      const style = beginStyle(freeName(database, nameOf(query?.name)))
      database.run('insert into styles (id, style) values (?, ?)', style.id, JSON.stringify(style))
      return style
    },

    updateStyle({ body }) {
      const style = ownStyle(body.style_id)
      if (body.name !== undefined) style.name = freeName(database, nameOf(body.name), style.id)
      if (body.locked !== undefined) style.locked = body.locked === true
      style.updated_at = new Date().toISOString()
      database.run('update styles set style = ? where id = ?', JSON.stringify(style), style.id)
    },

    deleteStyle({ query }) {
      database.run('delete from styles where id = ?', ownStyle(query?.style_id).id)
    },

    prepareStyles: () => {}, // fast enough when they are needed
  }

  function ownStyle(given: unknown): EngineStyle {
    const id = text(given, 'style_id')
    if (builtInStyles.some(style => style.id === id)) throw new Refusal(403, 'The maker’s styles cannot be changed')
    const row = database.get<{ style: string }>('select style from styles where id = ?', id)
    if (!row) throw new Refusal(404, 'This style does not exist')
    return JSON.parse(row.style)
  }
}

function nameOf(name: unknown): string {
  return text(String(name ?? '').trim(), 'name') // in an address, "2026" arrives as a number
}
