// Copies decisions between images that turn out to be the same photograph.
import { basename } from 'node:path'
import { diskOf, exists } from '../../files.ts'
import { driveOf } from '../drives/mounts.ts'
import { isPhotograph } from '../folders/photographs.ts'
import type { ProjectFolder } from '../prints/folder.ts'
import { kindOf } from '../prints/known.ts'
import { redirectImage, sharePrints } from '../prints/record.ts'
import { type Database, snapshot } from '../records/database.ts'
import {
  DECIDED_AT,
  DECISIONS,
  type Decision,
  isDecided,
  isSameDecision,
  latestDecisions,
  MOSTLY_DECIDED_AT,
  pickOfFiles,
  readingOf,
  sinceOf,
  withoutDecisions,
} from '../records/decisionsInFiles.ts'
import { DELETED, findImage, findImages, fullPath, type ImageRow } from '../records/images.ts'
import { inSlices } from '../turns.ts'
import type { Scan } from './stage.ts'

const kindsOf = ({ types }: ImageRow) => new Set((JSON.parse(types) as string[]).filter(isPhotograph).map(kindOf))

/** Returns an image with only those decisions that its copy takes over: of the kinds about which the copy has none of its own. */
function forCopy(original: ImageRow, copy: ImageRow, isReplaced = false): ImageRow {
  const own = DECISIONS.filter(what => isDecided(copy, what) && !isCopied(what, original, copy))
  if (!original.hide || (isReplaced && !own.length)) return withoutDecisions(original, own)
  // Whoever rejects one of several copies wants to keep the others, as they are.
  return withoutDecisions(original, own.length ? [...DECISIONS] : ['pick'])
}
/** Whether a copy repeats what its original says, inside or beside it, and nobody has decided it again since. */
function isCopied(what: Decision, original: ImageRow, copy: ImageRow): boolean {
  const [{ own, side } = {}, its] = [original, copy].map(readingOf)
  const told = { ...its?.own, ...its?.side }
  return sinceOf(copy)[what] === undefined && [own, { ...own, ...side }].some(one => isSameDecision(what, one, told))
}

/** Gives an image the latest decisions about the other half of its pair, which lies elsewhere now. */
export function shareWithHalf(database: Database, id: string, half: string): void {
  keepLatest(database, findImage(database, id)!, findImages(database, [half]))
  sharePrints(database, half, id)
}

/**
 * Gives an image the decisions about others that are one with it now. Those about copies only count if it has none of that
 * kind. The reject of a copy never counts, because somebody wants to keep one of them.
 */
export function takeOver(database: Database, id: string, joined: string[]): void {
  if (!joined.length) return
  const own = findImage(database, id)!
  const others = findImages(database, joined)
  // A copy has the same kind of file, the other half of a pair another one.
  const isHalf = (other: ImageRow) => kindsOf(other).isDisjointFrom(kindsOf(own))
  const halves = others.filter(isHalf)
  const copies = others.filter(other => !isHalf(other)) // these keep their records, in case their files come back
  const [first, ...together] = readTogether([own, ...halves])
  keepLatest(database, first!, [...together, ...copies.map(copy => forCopy(copy, own))])
  for (const half of halves) {
    sharePrints(database, half.id, id)
    // Otherwise, its files would get its old decisions back when they are parted again.
    database.run(`update images set gone = ?, stamp = '{}' where id = ?`, DELETED, half.id)
    redirectImage(database, half.id, id)
  }
}

/**
 * Returns the halves of a pair as if each contained the stars of both. Otherwise, the old stars in a JPEG would be news as
 * soon as it lies beside its RAW file.
 */
function readTogether(halves: ImageRow[]): ImageRow[] {
  const sorted = halves.toSorted((one, other) => (one.types < other.types ? -1 : 1)) // as their files will be read
  const own = sorted.flatMap(half => readingOf(half)?.own ?? [])
  const first = <What extends Decision>(what: What) => own.find(said => said[what])?.[what]
  const pick = pickOfFiles(sorted.map(half => ({ isRaw: kindsOf(half).has('RAW'), pick: readingOf(half)?.own.pick })))
  const shared = { rating: first('rating'), label: first('label'), pick }
  return halves.map(half => {
    const reading = readingOf(half)
    return reading ? { ...half, told: JSON.stringify({ ...reading, own: { ...reading.own, ...shared } }) } : half
  })
}

function keepLatest(database: Database, own: ImageRow, others: ImageRow[]): void {
  const columns = latestDecisions([own, ...others])
  const names = Object.keys(columns).map(column => `${column} = ?`)
  database.run(`update images set ${names.join(', ')} where id = ?`, ...Object.values(columns), own.id)
}

// ------------------------------------------------------------------------------------------ copied shoots

/**
 * Gives a copied shoot the decisions about its photographs on the card, if it was culled there. `added` are the images that
 * have arrived since this was done; without it, all count.
 */
export async function takeOverFromFormerShoot({ engine, project, signal }: Scan, added?: string[]): Promise<void> {
  const { database, projects, workshop } = engine
  const isFurtherOut = (id: string) => projects.get(id).attributes.path.length < project.attributes.path.length
  const around = projects.around(project.id).filter(isFurtherOut)
  const copied = await workshop.beside('copiedImages', { database: database.file, project: project.id, around, added })
  await inSlices(copied, signal, slice =>
    database.change(() => {
      for (const [copy, originals] of slice) {
        const own = findImage(database, copy)
        if (!own) continue
        const others = findImages(database, originals)
        const isOne = new Set(others.map(({ project }) => project)).size === others.length // each shoot has it once
        keepLatest(
          database,
          own,
          others.map(other => forCopy(other, own, isOne)),
        )
      }
    }),
  )
}

/**
 * Returns the images of a copied shoot with those that they were copied from: several where that shoot holds copies, too, and
 * the paths do not tell them apart. Files that also lie in other shoots, around or inside this one, or were moved here from
 * others, count however few they are. If several shoots have a file, all that was decided about it there counts. Shoots
 * `around` this one, in which nothing was decided, do not hide those that this one was copied from. For a thread of its own.
 */
export async function copiedImages({
  database,
  project,
  around,
  added,
}: Omit<ProjectFolder, 'folder'> & { around: string[]; added?: string[] }) {
  type Texts = Record<'copy' | 'path' | 'folder' | 'original' | 'originalPath' | 'originalFolder' | 'project', string>
  type Pair = Texts & { isCopied: number; isMoved: number | null }
  const rows = snapshot<Pair>(
    database,
    `with found as (
      select distinct copies.id as copy, copies.path, images.id as original, images.path as originalPath, images.project,
          -- A moved file keeps its note. Copies are changed later, or on a disk that does not tell changes: then this is 0.
          (select max(value ->> 2 > value ->> 1) from json_each(copies.stamp) where instr(images.stamp, value)) as isMoved
        from images as copies cross join prints as own on own.image = copies.id
          cross join prints on prints.print = own.print cross join images on images.id = prints.image
        where copies.project = ?1 and images.project <> ?1 and images.gone = 0),
    same as (
      -- An original does not need the decisions about its copies, for example a client's rejects.
      select * from found where project not in (
        select images.project from json_each(?3) as around cross join images on images.project = around.value
          group by images.project having max(${DECIDED_AT}) is null) or not exists (
        select 1 from found cross join images as copies on copies.id = copy cross join images on images.id = original
          cross join json_each(copies.stamp) as own join json_each(images.stamp) as its using (key)
          where own.value ->> 2 > its.value ->> 2 or own.value ->> 2 <= own.value ->> 1))
    select same.*, own.attributes ->> '$.path' as folder, other.attributes ->> '$.path' as originalFolder,
      project is (
        select same.project from same cross join images on images.id = original group by same.project
          having 2 * count(distinct copy) > (select count(*) from images where project = ?1 and gone = 0)
          order by min(count(distinct copy), count(distinct original)) desc, ${MOSTLY_DECIDED_AT} desc) as isCopied
    from same join projects as own on own.id = ?1 join projects as other on other.id = project
    -- New copies of photographs that were already here have nothing to do with the other shoot.
    where ?2 is null or copy in (select value from json_each(?2)) and not exists (
      select 1 from prints as own cross join prints on prints.print = own.print cross join images on images.id = prints.image
        where own.image = copy and images.project = ?1 and images.id not in (select value from json_each(?2)))`,
    project,
    added ? JSON.stringify(added) : null,
    JSON.stringify(around),
  )
  const same = [...rows]
  // Where a copy has the same note, a photograph only counts as moved if the whole folder of the other shoot was.
  const mayBeMoved = ({ isMoved, path, originalFolder, originalPath }: Pair) =>
    isMoved === 0 && endsWith(path, `${basename(originalFolder)}/${originalPath}`)
  const gone = new Map<string, boolean>()
  for (const { originalFolder, folder } of same.filter(mayBeMoved))
    if (!gone.has(originalFolder)) gone.set(originalFolder, await hasGone(originalFolder, folder))
  const originalFile = ({ originalFolder, originalPath }: Pair) => fullPath(originalFolder, originalPath)
  return Array.from(
    Map.groupBy(same, ({ copy }) => copy),
    ([copy, pairs]): [copy: string, originals: string[]] => {
      const inPlace = pairs.filter(pair => originalFile(pair) === fullPath(pair.folder, pair.path))
      const moved = pairs.filter(({ isMoved }) => isMoved)
      const copied = pairs.filter(({ isCopied }) => isCopied)
      const isInOneShoot = new Set(pairs.map(({ project }) => project)).size === 1
      const withFolder = pairs.filter(pair => isInOneShoot && mayBeMoved(pair) && gone.get(pair.originalFolder))
      const own = [inPlace, moved, copied, withFolder].find(({ length }) => length) ?? []
      const distance = ({ path, originalPath }: Pair) => Math.abs(path.length - originalPath.length)
      const [nearest] = own
        .filter(({ path, originalPath }) => endsWith(path, originalPath) || endsWith(originalPath, path))
        .sort((one, other) => distance(one) - distance(other))
      const files = new Set((nearest ? [nearest] : own).map(originalFile))
      return [copy, pairs.filter(pair => files.has(originalFile(pair))).map(({ original }) => original)]
    },
  ).filter(([, originals]) => originals.length)
}

/** Whether two paths can mean the same place, the first one as seen from a folder further out. */
const endsWith = (path: string, end: string): boolean => `/${path}`.endsWith(`/${end}`)

/**
 * Whether a folder has gone from the disk that contains `here`. If its own disk is away, it has not gone. Another drive is
 * not even asked, because it may hang.
 */
async function hasGone(folder: string, here: string): Promise<boolean> {
  const drive = driveOf(folder)
  if (drive !== undefined && drive !== driveOf(here)) return false
  return !(await exists(folder)) && (await diskOf(folder)) === (await diskOf(here))
}
