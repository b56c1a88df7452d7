import { basename, join } from 'node:path'
import { plain } from '../../files/fileWorker/imageFiles.ts'
import { isPhotograph } from '../../folders/photographs.ts'
import { readOrigins } from '../../pictures/read/captureTimes.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import type { ArrivingPhotograph } from './destination.ts'
import { statOf } from './names.ts'

/** The photograph that a file can belong to: another one that is being planned, or one that is there already. */
interface Half {
  name?: string
  wasThere?: PlannedFile['wasThere']
}
interface Pair {
  shot: ArrivingPhotograph
  half: Half
  /** One file of each half. */
  files: [string, string]
}

/** The slower card gets its files later. */
const WRITTEN_WITHIN_MS = 60_000

/**
 * Finds photographs that a camera wrote on two cards, the RAW file on one and the JPEG on the other. They share number,
 * time and camera, and get one name. Returns the first half for each second one.
 */
export async function findHalves(arriving: ArrivingPhotograph[]): Promise<Map<ArrivingPhotograph, Half>> {
  const pairs: Pair[] = []
  const before = new Map<string, ArrivingPhotograph[]>()
  for (const shot of arriving) {
    const own = fileOf(shot)
    if (!own) continue
    const name = basename(shot.wanted)
    const key = plain(join(shot.to.folder, name))
    const others = before.get(key) ?? []
    before.set(key, [...others, shot])
    if (shot.name) continue
    const mayBelong = (types: string[], written: number) =>
      types.every(type => shot.files.every(file => plain(file.type) !== plain(type))) &&
      Math.abs(written - own.written) <= WRITTEN_WITHIN_MS
    for (const other of others) {
      const { type, written } = fileOf(other)!
      const types = other.files.map(({ type }) => type)
      if (mayBelong(types, written))
        pairs.push({ shot, half: other, files: [`${shot.from}.${own.type}`, `${other.from}.${type}`] })
    }
    const types = shot.to.typesOf(name)
    const type = types.find(isPhotograph)
    const file = join(shot.to.folder, `${name}.${type}`)
    if (type && mayBelong(types, statOf(file)?.mtimeMs ?? Number.NaN))
      pairs.push({ shot, half: { name, wasThere: true }, files: [`${shot.from}.${own.type}`, file] })
  }
  const origins = await readOrigins([...new Set(pairs.flatMap(({ files }) => files))])
  const halves = new Map<ArrivingPhotograph, Half>()
  for (const { shot, half, files } of pairs) {
    const [one, other] = files.map(file => origins.get(file))
    if (one && one === other && !halves.has(shot)) halves.set(shot, half)
  }
  return halves
}

const fileOf = ({ files }: ArrivingPhotograph) => files.find(({ type }) => isPhotograph(type))
