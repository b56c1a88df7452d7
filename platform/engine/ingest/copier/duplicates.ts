import { join } from 'node:path'
import { stat } from '../../../disk.ts'
import { areAlike } from '../../../files.ts'
import { clockShift } from '../../../stamp.ts'
import { isPhotograph, listShots } from '../../folders/photographs.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'

export interface Known {
  file: string
  written: number
  /** It came with this ingest. */
  isNew?: boolean
}

/**
 * Photographs that have arrived, by their sizes. Size and time are the hint, the bytes decide: uncompressed RAW files are
 * all of one size, and two cameras both write IMG_0001.
 */
export class Arrived {
  #bySize = new Map<number, Known[]>()

  static async in(folder: string): Promise<Arrived> {
    const arrived = new Arrived()
    for (const { path, types } of (await listShots(folder)).shots)
      for (const type of types.filter(isPhotograph)) {
        const file = join(folder, `${path}.${type}`)
        const facts = await stat(file).catch(() => undefined)
        if (facts) arrived.add(file, { size: facts.size, written: facts.mtimeMs })
      }
    return arrived
  }

  add(file: string, { size, written }: Pick<PlannedFile, 'size' | 'written'>, isNew = false): void {
    const known = { file, written, isNew }
    const others = this.#bySize.get(size)
    if (others) others.push(known)
    else this.#bySize.set(size, [known])
  }

  /** By size and time alone. */
  mayHaveAll(files: PlannedFile[]): boolean {
    const photographs = files.filter(({ type }) => isPhotograph(type))
    return (
      photographs.length > 0 && photographs.every(photograph => this.#like(photograph, shift => shift === 0).length > 0)
    )
  }
  #like({ size, written }: PlannedFile, isLike: (shift: number) => boolean): Known[] {
    return (this.#bySize.get(size) ?? []).filter(known => isLike(clockShift(known.written, written)))
  }

  /** Where each of the photographs lies with the same bytes; undefined when one of them is missing. */
  async findAll(stem: string, files: PlannedFile[]): Promise<Known[] | undefined> {
    const found: Known[] = []
    for (const photograph of files.filter(({ type }) => isPhotograph(type))) {
      const known = await this.#find(`${stem}.${photograph.type}`, photograph)
      if (!known) return undefined
      found.push(known)
    }
    return found.length ? found : undefined
  }

  async #find(file: string, photograph: PlannedFile): Promise<Known | undefined> {
    for (const known of this.#like(photograph, Number.isFinite)) if (await areAlike(file, known.file)) return known
    return undefined
  }
}
