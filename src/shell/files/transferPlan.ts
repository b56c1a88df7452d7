import path from 'node:path'
import type { FileTransfer } from '../channels.ts'

/**
 * Gives each file a destination that is free, by adding "_1", "_2"… to its name. All files of an image get the same
 * number: a sidecar that kept its name would lie beside another photograph and give it wrong ratings. Letter case does
 * not make names different, since many disks do not tell them apart.
 *
 * A name is free as well where a copy of the same photograph has it: copying that was broken off goes on there, and the
 * side file that lies beside the copy stays, since it may hold newer work. One without its photograph belongs to somebody
 * else. A photograph that is moved leaves nothing behind: there its side file must be the same as well, or what was decided
 * since the first try would be lost.
 *
 * `promised` holds what others under way will put somewhere, and takes what is planned here.
 */
export async function planDestinations(
  transfers: readonly FileTransfer[],
  existing: Iterable<string>,
  promised = new Set<string>(),
  isCopy: (origin: string, place: string) => Promise<boolean> = async () => false,
  isMove = false,
): Promise<FileTransfer[]> {
  const taken = new Set(Array.from(existing, comparable))
  const planned = [...transfers]
  for (const files of filesToNumberTogether(transfers)) {
    const isPromised = (number: number) => files.some(file => promised.has(comparable(numbered(file, number))))
    const isTaken = async (number: number) => {
      const inTheWay = files.filter(file => taken.has(comparable(numbered(file, number))))
      const photographs = inTheWay.filter(file => !isSideFile(numbered(file, number)))
      if (!photographs.length && hasForeignSideFile(files, number, taken)) return true
      const deciding = photographs.length && !isMove ? photographs : inTheWay
      const copies = deciding.map(file => isCopy(transfers[file.index]!.origin, numbered(file, number)))
      return !(await Promise.all(copies)).every(Boolean)
    }
    let number = 0
    while (isPromised(number) || (await isTaken(number)) || isPromised(number)) number++ // others plan meanwhile
    for (const file of files) {
      const destination = numbered(file, number)
      promised.add(comparable(destination))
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
export const comparable = (file: string) => path.normalize(file).normalize('NFC').toLowerCase()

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
function hasForeignSideFile(files: readonly Name[], number: number, taken: ReadonlySet<string>): boolean {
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
