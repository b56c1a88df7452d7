import { inflateSync } from 'node:zlib'
import { type OwnEdit, readDevelopText } from './developText.ts'
import { columns, openCatalog } from './open.ts'

/**
 * A step in the history of a photograph, with its settings after that. They are missing if the catalog does not hold
 * them.
 */
export interface Step {
  image: number
  /** Seconds since 2001. */
  doneAt: number
  edit?: OwnEdit
}

/** Returns the steps of these images since the given time. */
export function stepsOf(lrcat_path: string, images: readonly number[], since: number): Step[] {
  const catalog = openCatalog(lrcat_path)
  try {
    const told = columns(catalog, 'Adobe_libraryImageDevelopHistoryStep', 'step', ['dateCreated', 'text'])
    const rows = catalog
      .prepare(
        `select * from (select step.image, ${told} from Adobe_libraryImageDevelopHistoryStep step
            where step.image in (select value from json_each(?)))
          where dateCreated >= ?`,
      )
      .iterate(JSON.stringify(images), since) as Iterable<{ image: number; dateCreated: number; text: unknown }>
    return Array.from(rows, ({ image, dateCreated, text }) => ({ image, doneAt: dateCreated, edit: editIn(text) }))
  } finally {
    catalog.close()
  }
}

const MOST_BYTES = 20_000_000

/** The text is compressed and follows four bytes with its length. */
function editIn(text: unknown): OwnEdit | undefined {
  if (typeof text === 'string') return readDevelopText(text)
  if (!(text instanceof Uint8Array)) return undefined
  try {
    return readDevelopText(inflateSync(text.subarray(4), { maxOutputLength: MOST_BYTES }).toString())
  } catch {
    return undefined
  }
}
