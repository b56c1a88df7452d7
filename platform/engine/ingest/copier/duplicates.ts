import { join } from 'node:path'
import { stat } from '../../../disk.ts'
import { areAlike } from '../../../files.ts'
import { isPhotograph, listShots } from '../../scan/folder.ts'
import { clockShift } from './clock.ts'
import type { PlannedFile } from './plan.ts'

interface Known {
  file: string
  written: number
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

  add(file: string, { size, written }: Pick<PlannedFile, 'size' | 'written'>): void {
    const known = { file, written }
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

  /** Whether each of the photographs lies there with the same bytes. */
  async hasAll(stem: string, files: PlannedFile[]): Promise<boolean> {
    const photographs = files.filter(({ type }) => isPhotograph(type))
    for (const photograph of photographs) if (!(await this.#has(`${stem}.${photograph.type}`, photograph))) return false
    return photographs.length > 0
  }

  async #has(file: string, photograph: PlannedFile): Promise<boolean> {
    for (const known of this.#like(photograph, Number.isFinite)) if (await areAlike(file, known.file)) return true
    return false
  }
}
