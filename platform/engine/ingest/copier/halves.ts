import { basename, join } from 'node:path'
import { plain } from '../../files/hand/onDisk.ts'
import { isPhotograph } from '../../folders/photographs.ts'
import { readOrigins } from '../../pictures/read/captureTimes.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import type { Arriving } from './destination.ts'
import { lookAt } from './names.ts'

/** What a photograph can belong to: another one on its way, or one that lies there. */
interface Half {
  name?: string
  wasThere?: PlannedFile['wasThere']
}
interface Pair {
  shot: Arriving
  half: Half
  /** A file of each. */
  files: [string, string]
}

/** The slower card gets its files later. */
const WRITTEN_WITHIN_MS = 60_000

/**
 * Cameras can write RAW files on one card and JPEGs on the other: both are one photograph, and get one name. They have the
 * same number, time and camera. Gives the former half for each latter one.
 */
export async function findHalves(arriving: Arriving[]): Promise<Map<Arriving, Half>> {
  const pairs: Pair[] = []
  const before = new Map<string, Arriving[]>()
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
    if (type && mayBelong(types, lookAt(file)?.mtimeMs ?? Number.NaN))
      pairs.push({ shot, half: { name, wasThere: true }, files: [`${shot.from}.${own.type}`, file] })
  }
  const origins = await readOrigins([...new Set(pairs.flatMap(({ files }) => files))])
  const halves = new Map<Arriving, Half>()
  for (const { shot, half, files } of pairs) {
    const [one, other] = files.map(file => origins.get(file))
    if (one && one === other && !halves.has(shot)) halves.set(shot, half)
  }
  return halves
}

const fileOf = ({ files }: Arriving) => files.find(({ type }) => isPhotograph(type))
