import path from 'node:path'
import { isSideFile as holdsDecisions, isSettingsFile, SETTINGS_EXTENSIONS } from '../../../platform/engine/contract.ts'
import { isPhotograph } from '../../../platform/engine/folders/photographs.ts'
import type { FileTransfer } from '../channels.ts'

/** Comparisons of two files, which read them from their drives. */
interface Comparing {
  isCopy: (origin: string, place: string) => Promise<boolean>
  isOneShot: (one: string, other: string) => Promise<boolean>
}

/**
 * Gives each file a free destination, by adding "_1", "_2" … to its name. All files of an image get the same number. If
 * a side file kept its old name, another photograph would get its ratings. Letter case makes no difference, because
 * many disks ignore it.
 *
 * A name also counts as free if an earlier copy of the same photograph has it, so that interrupted copying can
 * continue. The side file of that copy stays, because it may contain newer work. When photographs are moved, the side
 * files must be identical, too: the original ones are deleted, and later decisions in them would be lost. If a
 * different side file lies there without a photograph, the name is not free.
 *
 * A RAW file and a JPEG with the same name share one side file, so they get the same name only if they are from one
 * shot.
 *
 * `promised` contains the names that running transfers will use (see `namesOf`), with the original file of each. The
 * names that are planned here are added to it.
 */
export async function planDestinations(
  transfers: readonly FileTransfer[],
  existing: Iterable<string>,
  promised: Map<string, string>,
  { isCopy, isOneShot }: Comparing,
  isMove = false,
): Promise<FileTransfer[]> {
  const taken = new Map([...existing].flatMap(file => namesOf(file).map(name => [name, file] as const)))
  const planned = [...transfers]
  for (const files of filesToNumberTogether(transfers)) {
    const isPromised = (number: number) => files.some(file => promised.has(comparable(numbered(file, number))))
    const photograph = files.find(({ suffix }) => isPhotograph(suffix.slice(1)))
    const isBesideAnother = async (number: number) => {
      const name = photograph && withAnyType(numbered(photograph, number))
      for (const other of name ? [taken.get(name), promised.get(name)] : [])
        if (other && !(await isOneShot(transfers[photograph!.index]!.origin, other))) return true
      return false
    }
    const isTaken = async (number: number) => {
      const inTheWay = files.filter(file => taken.has(comparable(numbered(file, number))))
      const photographs = inTheWay.filter(file => !isSideFile(numbered(file, number)))
      if (!photographs.length && hasForeignSideFile(files, number, taken)) return true
      if (!photographs.length && (await isBesideAnother(number))) return true
      const deciding = photographs.length && !isMove ? photographs : inTheWay
      const copies = deciding.map(file => isCopy(transfers[file.index]!.origin, numbered(file, number)))
      return !(await Promise.all(copies)).every(Boolean)
    }
    let number = 0
    // Another call may have planned the same name while `isTaken` was reading the drives.
    while (isPromised(number) || (await isTaken(number)) || isPromised(number)) number++
    for (const file of files) {
      const destination = numbered(file, number)
      for (const name of namesOf(destination)) promised.set(name, transfers[file.index]!.origin)
      planned[file.index] = { ...transfers[file.index]!, destination }
    }
  }
  return planned
}

/** A path in two parts. Its number goes between them. */
interface Name {
  stem: string
  suffix: string
}

const numbered = ({ stem, suffix }: Name, number: number) => `${stem}${number ? `_${number}` : ''}${suffix}`
/** Whether the file goes with its photograph: one with decisions, or with the settings of a developing program. */
export const isSideFile = (file: string) =>
  [holdsDecisions, isSettingsFile].some(isOne => isOne(path.extname(file).slice(1)))
const comparable = (file: string) => path.normalize(file).normalize('NFC').toLowerCase()
const withAnyType = (file: string) => comparable(`${file.slice(0, -path.extname(file).length)}.*`)
/** Returns the names that a file occupies: "a.jpg", and for a photograph also "a.*", which stands for any type. */
export const namesOf = (file: string): string[] =>
  isPhotograph(path.extname(file).slice(1)) ? [comparable(file), withAnyType(file)] : [comparable(file)]

/** Groups files that must get the same number: those of one image with the same folder and name. */
function filesToNumberTogether(transfers: readonly FileTransfer[]): Iterable<(Name & { index: number })[]> {
  const ofImage = new Map<string, Set<string>>()
  for (const { assetId, destination } of transfers)
    ofImage.set(assetId, (ofImage.get(assetId) ?? new Set()).add(comparable(destination)))

  const seen = new Set<string>()
  const groups = transfers.map(({ assetId, destination }, index) => {
    const name = splitName(destination, ofImage.get(assetId)!)
    const whole = `${assetId} ${comparable(destination)}`
    const alone = !assetId || seen.has(whole)
    seen.add(whole)
    return { ...name, index, group: alone ? index : `${assetId} ${comparable(name.stem)}` }
  })
  return Map.groupBy(groups, ({ group }) => group).values()
}

/** Whether the side file of another photograph lies there. The new photograph would be shown with its edits. */
function hasForeignSideFile(files: readonly Name[], number: number, taken: ReadonlyMap<string, string>): boolean {
  const own = new Set(files.map(file => comparable(numbered(file, number))))
  return files.some(file => {
    const [stem, whole] = [numbered({ ...file, suffix: '' }, number), numbered(file, number)]
    const sideFiles = [`${stem}.xmp`, ...['xmp', ...SETTINGS_EXTENSIONS].map(type => `${whole}.${type}`)].map(
      comparable,
    )
    return sideFiles.some(sideFile => taken.has(sideFile) && !own.has(sideFile))
  })
}

/** Splits a path where its number goes. If "a.cr2.xmp" is the side file of "a.cr2", it becomes "a_1.cr2.xmp". */
function splitName(destination: string, ofImage: ReadonlySet<string>): Name {
  const { dir, name, ext } = path.parse(destination)
  const inner = ofImage.has(comparable(path.join(dir, name))) ? path.extname(name) : ''
  return { stem: path.join(dir, name.slice(0, name.length - inner.length)), suffix: inner + ext }
}
