import path from 'node:path'
import { isPhotograph } from '../../../platform/engine/folders/photographs.ts'
import type { FileTransfer } from '../channels.ts'

/** What the drives can tell of two files. */
interface Comparing {
  isCopy: (origin: string, place: string) => Promise<boolean>
  isOneShot: (one: string, other: string) => Promise<boolean>
}

/**
 * Gives each file a destination that is free, by adding "_1", "_2"… to its name. All files of an image get the same
 * number: a sidecar that kept its name would lie beside another photograph and give it wrong ratings. Letter case does
 * not make names different, since many disks do not tell them apart.
 *
 * A name is free as well where a copy of the same photograph has it: copying that was broken off goes on there, and the
 * side file that lies beside the copy stays, since it may hold newer work. One without its photograph belongs to
 * somebody else. A photograph that is moved leaves nothing behind: there its side file must be the same as well, or
 * what was decided since the first try would be lost.
 *
 * A RAW file and a JPEG share one side file if they have one name. So they get one only if they are of one shot.
 *
 * `promised` holds what others under way will put somewhere (`namesOf`) with its origin, and takes what is planned
 * here.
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
    while (isPromised(number) || (await isTaken(number)) || isPromised(number)) number++ // others plan meanwhile
    for (const file of files) {
      const destination = numbered(file, number)
      for (const name of namesOf(destination)) promised.set(name, transfers[file.index]!.origin)
      planned[file.index] = { ...transfers[file.index]!, destination }
    }
  }
  return planned
}

/** The number of a file's name goes between these two. */
interface Name {
  stem: string
  suffix: string
}

const numbered = ({ stem, suffix }: Name, number: number) => `${stem}${number ? `_${number}` : ''}${suffix}`
export const isSideFile = (file: string) => /\.xmp$/i.test(file)
const comparable = (file: string) => path.normalize(file).normalize('NFC').toLowerCase()
const withAnyType = (file: string) => comparable(`${file.slice(0, -path.extname(file).length)}.*`)
/** The names by which a file is found: "a.jpg", and for a photograph also "a.*". */
export const namesOf = (file: string): string[] =>
  isPhotograph(path.extname(file).slice(1)) ? [comparable(file), withAnyType(file)] : [comparable(file)]

/** The files of an image that go to one folder under one name; each of the other files for itself. */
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

/** Of a photograph that has gone: another one in its place would be shown with those edits. */
function hasForeignSideFile(files: readonly Name[], number: number, taken: ReadonlyMap<string, string>): boolean {
  const own = new Set(files.map(file => comparable(numbered(file, number))))
  return files.some(file =>
    [numbered({ ...file, suffix: '' }, number), numbered(file, number)].some(name => {
      const sideFile = comparable(`${name}.xmp`)
      return taken.has(sideFile) && !own.has(sideFile)
    }),
  )
}

/** The sidecar "a.cr2.xmp" follows the photograph "a.cr2": it becomes "a_1.cr2.xmp". */
function splitName(destination: string, ofImage: ReadonlySet<string>): Name {
  const { dir, name, ext } = path.parse(destination)
  const inner = ofImage.has(comparable(path.join(dir, name))) ? path.extname(name) : ''
  return { stem: path.join(dir, name.slice(0, name.length - inner.length)), suffix: inner + ext }
}
