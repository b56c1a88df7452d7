import type { Edit } from '../unsavedEdits.ts'

/** Images with the same decision. Their ids are joined into one text, so that thousands are stored as fast as one. */
export type PackedEdits = Omit<Edit, 'id'> & { ids: string }

export function packEdits(edits: readonly Edit[]): PackedEdits[] {
  const alike = new Map<string, { edit: Edit; ids: string[] }>()
  let last: Edit | undefined
  let ids: string[] = []
  for (const edit of edits) {
    if (edit.attributes !== last?.attributes) {
      const key = JSON.stringify([edit.decision, edit.attributes])
      const entry = alike.get(key) ?? { edit, ids: [] }
      alike.set(key, entry)
      ids = entry.ids
      last = edit
    }
    ids.push(edit.id)
  }
  return Array.from(alike.values(), ({ edit: { decision, attributes }, ids }) => ({
    decision,
    attributes,
    ids: ids.join(' '),
  }))
}

export const unpackEdits = (packed: readonly PackedEdits[]): Edit[] =>
  packed.flatMap(({ ids, decision, attributes }) => ids.split(' ').map(id => ({ id, decision, attributes })))
