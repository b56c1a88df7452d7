import { isEditedCopy } from '../../copies.ts'
import { stat } from '../../disk.ts'
import { atOnce } from '../folders/atOnce.ts'
import { DECISIONS, type Decision, isSame, type Told, withoutGaps } from '../records/told.ts'
import type { Decisions } from './decisions.ts'
import { readTold, type Telling, tellInside } from './inside.ts'

export interface Copy extends Decisions, Omit<Telling, 'what' | 'without'> {
  original: string
  /** What its side file told before: the copy, too, unless somebody has changed it since. */
  former: Told
}

/** Copies tell themselves what was decided. Gives those that could not be written. */
export async function tellCopies(copies: Copy[]): Promise<string[]> {
  const editedAt = new Map<string, number>()
  await atOnce(copies, async ({ original, path }) => {
    if (await isEditedCopy(original, path)) editedAt.set(path, (await stat(path)).mtimeMs)
  })
  const edited = await readTold(copies.filter(({ path }) => editedAt.has(path)))
  const unread = [...editedAt.keys()].filter(path => !edited.has(path))
  const due = copies.flatMap(copy => {
    const { path, told, since, reading } = copy
    const at = editedAt.get(path)
    const now = edited.get(path)
    const what = at === undefined ? DECISIONS : now ? dueIn(now, at, copy) : []
    const isOwn = (what: Decision) => since[what] !== undefined || !!reading?.own[what]
    return what.length ? { ...copy, what, without: what.filter(what => isSame(what, told) && isOwn(what)) } : []
  })
  return [...unread, ...(await tellInside(due))]
}

/** Somebody has edited the copy: what was changed there stays, unless it was decided here later. */
function dueIn(
  now: Told,
  editedAt: number,
  { told, since, reading, former }: Pick<Copy, 'told' | 'since' | 'reading' | 'former'>,
): Decision[] {
  const own = reading?.own ?? {}
  const whole = ({ turned = own.turned ?? 1, taken = own.taken, ...others }: Told): Told => ({
    ...others,
    turned,
    taken,
  })
  const before = whole({ ...own, ...withoutGaps(former) })
  return DECISIONS.filter(
    what =>
      !isSame(what, whole(now), whole(told)) && (isSame(what, whole(now), before) || (since[what] ?? 0) > editedAt),
  )
}
