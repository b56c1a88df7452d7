import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Input } from '../contract.ts'
import { developmentOf } from '../develop/development.ts'
import type { DevelopSettings } from '../develop/settings.ts'
import type { Engine } from '../engine.ts'
import { onDisk } from '../files/hand/onDisk.ts'
import type { Source } from '../images.ts'
import { newId } from '../projects.ts'
import { modelOf } from '../styles.ts'
import type { EditedPhotograph, EditOutcome } from './tasks.ts'

export type EditRequest = Input<'editImages'>['body']
type Style = EditRequest['styles'][number]
type Lying = ReturnType<typeof onDisk>

/** As many as are read and written together; a cancel waits for them. */
const EDITED_TOGETHER = 100
/** Pictures are looked at for their light, and the engine answers in between. */
const LOOKED_AT_TOGETHER = 4

/** Has styles develop photographs, and tells of each how it came out. */
export class Editing {
  readonly #engine: Engine
  /** By their styles. */
  readonly #running = new Set<{ styles: Style[]; isCancelled: boolean }>()

  constructor(engine: Engine) {
    this.#engine = engine
  }

  cancel(styleId: string): void {
    for (const run of this.#running) run.isCancelled ||= run.styles.some(({ style_id }) => style_id === styleId)
  }

  async run({ styles, files }: EditRequest): Promise<void> {
    const run = { styles, isCancelled: false }
    this.#running.add(run)
    const errors: { title: string }[] = []
    try {
      for (const { style_id, snapshot_info } of styles)
        if (!modelOf(this.#engine.database, style_id))
          errors.push({ title: `${snapshot_info?.name ?? 'This style'} has not learned anything yet` })
      const lying = onDisk()
      const count = { total: files.length, done: 0, failed: 0, id: newId() }
      let writing = Promise.resolve()
      for (let at = 0; at < files.length && !run.isCancelled && !errors.length; at += EDITED_TOGETHER) {
        const some = files.slice(at, at + EDITED_TOGETHER)
        const photographs = await this.#developAll(some, styles, lying)
        await writing
        writing = this.#write(some, photographs, styles, count)
      }
      await writing
    } catch (error) {
      console.error('Photographs could not be edited:', error)
      errors.push({ title: String(error) })
    } finally {
      this.#running.delete(run)
    }
    if (run.isCancelled) return // nobody waits for it, but perhaps for the next one in the same style
    for (const { style_id: id } of styles)
      this.#engine.events.send('edit_inference_completed', {
        data: { type: 'style', id, attributes: { inference_succeeded: !errors.length, total_images_rotated: 0 } },
        meta: { errors },
      })
  }

  async #developAll(files: string[], styles: Style[], lying: Lying): Promise<EditedPhotograph[]> {
    const photographs: EditedPhotograph[] = []
    const left = [...files]
    const look = async () => {
      for (let path = left.shift(); path; path = left.shift()) {
        const photograph = await this.#develop(path, styles, lying).catch(error =>
          console.warn(`${path} cannot be edited:`, error),
        )
        if (photograph) photographs.push(photograph)
        await nextTurn()
      }
    }
    await Promise.all(Array.from({ length: LOOKED_AT_TOGETHER }, look))
    return photographs
  }

  async #write(files: string[], photographs: EditedPhotograph[], styles: Style[], count: Count): Promise<void> {
    const outcomes = photographs.length
      ? await this.#engine.sideFiles.writeEdits(photographs)
      : new Map<string, EditOutcome>()
    const edited = new Map(photographs.map(photograph => [photograph.path, photograph]))
    for (const path of files) this.#tell(path, edited.get(path), outcomes.get(path), styles, count)
  }

  /** Nothing: nobody knows this photograph. */
  async #develop(path: string, styles: Style[], lying: Lying): Promise<EditedPhotograph | undefined> {
    const image = await this.#engine.sideFiles.imageAt(path, lying)
    if (!image) return undefined
    const edits: EditedPhotograph['edits'] = []
    for (const { style_id, snapshot_info, camera_raw = false } of styles) {
      const settings = await developmentOf(this.#engine, image, style_id)
      if (!settings) return undefined
      edits.push({ name: snapshot_info?.name ?? style_id, isMain: camera_raw, settings })
    }
    const { balance }: Source = JSON.parse(image.source ?? '{}')
    return { path, edits, model: image.model, balance }
  }

  #tell(
    path: string,
    edited: EditedPhotograph | undefined,
    outcome: EditOutcome | undefined,
    styles: Style[],
    count: Count,
  ) {
    const inference_succeeded = !!outcome && !('problem' in outcome)
    if (outcome && 'problem' in outcome) console.warn(`${path} cannot be edited: ${outcome.detail}`)
    if (inference_succeeded) count.done++
    else count.failed++
    styles.forEach(({ style_id: id }, at) => {
      const {
        exposure = 0,
        contrast = 0,
        blacks = 0,
        whites = 0,
        shadows = 0,
        highlights = 0,
        tint = 0,
      }: Partial<DevelopSettings> = edited?.edits[at]?.settings ?? {}
      const white = outcome?.whites?.[at]
      this.#engine.events.send('edit_inference_increment', {
        data: {
          type: 'style',
          id,
          attributes: {
            file: path,
            inference_succeeded,
            image_inference_id: newId(),
            total_asset_count: count.total,
            successful_asset_count: count.done,
            failed_asset_count: count.failed,
            inference_id: count.id,
            project_id: '',
            color_temp: white?.kelvin ?? 0,
            tint: white?.tint ?? tint,
            exposure,
            contrast,
            blacks,
            whites,
            shadows,
            highlights,
            auto_level_apply: false,
            auto_level_value: 0,
            cluster_index: 0,
          },
        },
      })
    })
  }
}
interface Count {
  total: number
  done: number
  failed: number
  id: string
}
