import path from 'node:path'
import type { FileTransfer } from './channels.ts'

/**
 * Gives each file a destination that is free, by adding "_1", "_2"… to its name. All files of an image get the same
 * number: a sidecar that kept its name would lie beside another photograph and give it wrong ratings. Letter case does
 * not make names different, since many disks do not tell them apart.
 */
export function planDestinations(transfers: readonly FileTransfer[], existing: Iterable<string>): FileTransfer[] {
  const taken = new Set(Array.from(existing, comparable))
  const planned = [...transfers]
  for (const files of filesToNumberTogether(transfers)) {
    let number = 0
    while (files.some(file => taken.has(comparable(numbered(file, number))))) number++
    for (const file of files) {
      const destination = numbered(file, number)
      taken.add(comparable(destination))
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
const comparable = (file: string) => path.normalize(file).normalize('NFC').toLowerCase()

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

/** The sidecar "a.cr2.xmp" follows the photograph "a.cr2": it becomes "a_1.cr2.xmp". */
function splitName(destination: string, ofImage: ReadonlySet<string>): Name {
  const { dir, name, ext } = path.parse(destination)
  const inner = ofImage.has(comparable(path.join(dir, name))) ? path.extname(name) : ''
  return { stem: path.join(dir, name.slice(0, name.length - inner.length)), suffix: inner + ext }
}
