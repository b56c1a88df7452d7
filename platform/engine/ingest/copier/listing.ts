import { hash } from 'node:crypto'
import { statSync } from 'node:fs'
import { join, sep } from 'node:path'
import type { FileResource, IngestAsset, IngestSession } from '../../contract.ts'
import { asFile } from '../../files/resource.ts'
import { listShots, type Shot, shownType } from '../../scan/folder.ts'
import { readCaptureTimes } from './captureTimes.ts'

/** A JSON:API document in pieces: that of a full card is too long to be written at once by whoever answers others too. */
export interface Pieces {
  data: string[]
  included: string[]
}

const IN_PIECE = 250

/** The photographs of a card, each with its files. */
export async function listCard(folder: string): Promise<Pieces> {
  const { shots } = await listShots(folder)
  return {
    data: inPieces(shots, shot => [assetOf(folder, shot)]),
    included: inPieces(shots, shot => filesOf(folder, shot)),
  }
}

const PREVIEWS = 4

/** The same, divided where nothing was photographed for a while. */
export async function listSessions(folder: string, gapMinutes: number): Promise<Pieces> {
  const { shots } = await listShots(folder)
  const files = shots.map(shot => `${stemOf(folder, shot)}.${shownType(shot.types)}`)
  const times = await readCaptureTimes(files)
  const taken = shots
    .map((shot, at) => ({ shot, at: times.get(files[at]!) ?? writtenAt(files[at]!) }))
    .sort((a, b) => a.at - b.at)
  const sessions: (typeof taken)[] = []
  for (const shot of taken) {
    const last = sessions.at(-1)
    if (last && shot.at - last.at(-1)!.at <= gapMinutes * 60_000) last.push(shot)
    else sessions.push([shot])
  }
  const data = sessions.map((session, at): IngestSession => {
    const [start, end] = [session[0]!.at, session.at(-1)!.at]
    const ids = session.map(({ shot }) => ({ type: 'asset', id: idOf(stemOf(folder, shot)) }))
    const previews = Array.from({ length: Math.min(PREVIEWS, ids.length) }, (_, preview) =>
      Math.floor((preview * ids.length) / PREVIEWS),
    )
    return {
      type: 'session',
      id: idOf(`${folder} ${start}`),
      attributes: {
        start_time: asText(start),
        end_time: asText(end),
        count: session.length,
        time_gap_hours: at ? (start - sessions[at - 1]!.at(-1)!.at) / 3_600_000 : 0,
      },
      relationships: { assets: { data: ids }, preview_assets: { data: previews.map(at => ids[at]!) } },
    }
  })
  return {
    data: data.map(session => JSON.stringify(session)),
    included: inPieces(shots, shot => [assetOf(folder, shot), ...filesOf(folder, shot)]),
  }
}

/** Of the camera, without a zone. */
const asText = (time: number) => new Date(time).toISOString().slice(0, 19)

/** In local time, as cameras have it. */
function writtenAt(file: string): number {
  const { mtime } = statSync(file, { throwIfNoEntry: false }) ?? { mtime: new Date(0) }
  return mtime.getTime() - mtime.getTimezoneOffset() * 60_000
}

const stemOf = (folder: string, { path }: Shot) => join(folder, path.replaceAll('/', sep))
/** The same each time, and another one on each card. */
const idOf = (path: string) => hash('md5', path)

function assetOf(folder: string, shot: Shot): IngestAsset {
  const path = stemOf(folder, shot)
  return { type: 'asset', id: idOf(path), attributes: { path } }
}
function filesOf(folder: string, shot: Shot): FileResource[] {
  const stem = stemOf(folder, shot)
  return shot.types.map(type => asFile(idOf(stem), { type, path: `${stem}.${type}` }))
}

function inPieces(shots: Shot[], write: (shot: Shot) => object[]): string[] {
  const pieces: string[] = []
  for (let at = 0; at < shots.length; at += IN_PIECE)
    pieces.push(
      shots
        .slice(at, at + IN_PIECE)
        .flatMap(write)
        .map(resource => JSON.stringify(resource))
        .join(),
    )
  return pieces.filter(Boolean)
}
