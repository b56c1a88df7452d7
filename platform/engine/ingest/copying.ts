import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { IngestProblem } from '../contract.ts'
import type { Database } from '../records/database.ts'
import { pathBelow } from '../records/images.ts'
import { type Ingest, plannedFiles, type ShotRow, ShotState } from '../records/ingests.ts'
import { isDiskFull } from '../requests/refusal.ts'
import type { Tools } from '../scan/stage.ts'
import type { Copier } from './copier/tasks.ts'

/** How many photographs are copied at a time: one is read while others are written or compared. */
const IN_HAND = 4
const ROWS = 200

/**
 * Copies everything that is missing from a card into the folder of a shoot. Skips photographs that cannot be read.
 * Returns the problem if copying had to stop.
 */
export async function copyCard(
  { database, workshop }: Pick<Tools, 'database' | 'workshop'>,
  copier: Copier,
  ingest: Ingest,
  folder: string,
  { goesOn, tell }: { goesOn: () => boolean; tell: () => void },
): Promise<IngestProblem | undefined> {
  const { id, source, destination, options } = ingest
  const unlessIn = options.copyDuplicates ? undefined : { folder, database: database.file }
  const shots = rowsOf(database, id)
  let problem: IngestProblem | undefined
  const copyNext = async () => {
    for (let next = shots.next(); !next.done && !problem && goesOn(); next = shots.next()) {
      const { position, ...shot } = next.value
      if (workshop.slowness) await sleep(workshop.slowness)
      const files = plannedFiles(shot)
      const copied = await copier.run('copyShot', { ...shot, source, destination, files, unlessIn })
      if (copied.state === 'stopped') {
        console.error('An ingest stops:', copied.detail)
        problem ??= copied.problem
        return
      }
      if (copied.state === 'unreadable') console.error('A photograph on the card cannot be read:', copied.detail)
      const keep = (state: number, target = shot.target, found = files) => {
        const place = pathBelow(folder, join(destination, target))
        const values = [state, target, place, JSON.stringify(found), id, position]
        const sql =
          'update ingest_shots set state = ?, target = ?, place = ?, files = ? where ingest = ? and position = ?'
        database.note(() => database.run(sql, ...values))
      }
      try {
        if (copied.state === 'copied') {
          const { target, lying } = copied
          const found = files.flatMap(({ wasThere: seemedThere, ...file }, at) => {
            const wasThere = copied.wasThere ?? (target === shot.target && seemedThere) // or it was another one
            return lying[at]?.hash ? { ...file, ...lying[at], ...(wasThere && { wasThere }) } : []
          })
          keep(ShotState.Copied, target, found)
        } else keep(copied.state === 'duplicate' ? ShotState.Duplicate : ShotState.Unreadable)
      } catch (error) {
        if (!isDiskFull(error)) throw error
        problem ??= 'diskFull' // the next run finds what has arrived
        return
      }
      tell()
    }
  }
  await Promise.all(Array.from({ length: IN_HAND }, copyNext))
  return problem
}

/** Yields the photographs that are still missing. Rows are read as they are needed. */
export function* rowsOf(database: Database, ingest: string): Generator<ShotRow> {
  const { Waiting, Unreadable } = ShotState
  for (let after = -1; ; ) {
    const rows = database.all<ShotRow>(
      `select position, path, target, files, state from ingest_shots
        where ingest = ? and position > ? and state in (${Waiting}, ${Unreadable}) order by position limit ${ROWS}`,
      ingest,
      after,
    )
    if (!rows.length) return
    yield* rows
    after = rows.at(-1)!.position
  }
}
