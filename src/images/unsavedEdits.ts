import type { MetadataPatch } from '../../platform/engine/contract.ts'
import type { RequestResult } from '../clients/engine/result.ts'
import type { Asset } from './model/image.ts'

/** What a photographer decides about an image. */
export type Decision = Partial<Pick<Asset, 'rating' | 'color' | 'tag' | 'rotation' | 'crop' | 'captureTimestamp'>>
export interface Edit {
  id: string
  /** As the page holds it, and as the engine is told. */
  decision: Decision
  attributes: MetadataPatch
}
export interface EditOutcome {
  /** The engine refused these; it keeps its former values. */
  refused: { id: string; title: string }[]
}
interface Listener {
  /** Other images are waiting. */
  changed(): void
  /** The last word about these images was refused: they show what the engine does not have. */
  refused(projectId: string, refused: EditOutcome['refused']): void
}
type Send = (
  projectId: string,
  edits: { id: string; attributes: MetadataPatch }[],
) => Promise<RequestResult<EditOutcome>>
/** Keeps what is unanswered over a crash of the page. */
export interface EditJournal {
  write(waiting: Record<string, Edit[]>): Promise<void>
  read(): Promise<Record<string, Edit[]>>
}

const RETRY_MS = 500
const LAST_CHANCE_MS = 500
/** Longer than the engine's data may lie in a queue or on its way. */
const REMEMBER_MS = 120_000

/**
 * Decisions on their way to the engine. One request at a time keeps them in order; what comes meanwhile goes together
 * with the next one. They are sent until they are answered, and nothing that the engine read before it knew them
 * overrides them.
 */
export class UnsavedEdits {
  readonly #send: Send
  readonly #journal: EditJournal
  readonly #listener: Partial<Listener>
  readonly #waiting = new Map<string, Map<string, Edit>>()
  readonly #callers: { ids: Set<string>; refused: EditOutcome['refused']; done: (outcome: EditOutcome) => void }[] = []
  /** The last decisions by image and field, with the moment of the engine's answer: Infinity while there is none. */
  readonly #decided = new Map<string, Map<string, { value: unknown; answeredAt: number }>>()
  #sending = false

  /** How many of them the engine keeps waiting. */
  noted = 0

  constructor(send: Send, journal: EditJournal, listener: Partial<Listener> = {}) {
    this.#send = send
    this.#journal = journal
    this.#listener = listener
  }

  /** How many images have a decision that the engine has not answered. */
  get size(): number {
    let size = 0
    for (const edits of this.#waiting.values()) size += edits.size
    return size
  }

  isWaiting(id: string): boolean {
    for (const edits of this.#waiting.values()) if (edits.has(id)) return true
    return false
  }

  /** Resolves when the engine has answered them all, however long that takes. */
  save(projectId: string, edits: Edit[]): Promise<EditOutcome> {
    if (!edits.length) return Promise.resolve({ refused: [] })
    const waiting = this.#waiting.get(projectId) ?? new Map<string, Edit>()
    this.#waiting.set(projectId, waiting)
    for (const edit of edits) {
      const earlier = waiting.get(edit.id)
      waiting.set(edit.id, {
        id: edit.id,
        decision: { ...earlier?.decision, ...edit.decision },
        attributes: { ...earlier?.attributes, ...edit.attributes },
      })
      this.#remember(edit)
    }
    this.#listener.changed?.()
    if (this.noted) void this.#note() // else a crash would bring back what was decided before
    const answered = new Promise<EditOutcome>(done => {
      this.#callers.push({ ids: new Set(edits.map(edit => edit.id)), refused: [], done })
    })
    void this.#work()
    return answered
  }

  /**
   * Engine data for an image, less what the photographer decided meanwhile. `askedAt` is the moment (`performance.now`)
   * at which the data was asked for or reported.
   */
  keep(id: string, found: Partial<Asset>, askedAt: number): Partial<Asset> {
    const decided = this.#decided.get(id)
    if (!decided) return found
    let kept = found
    for (const [field, { value, answeredAt }] of decided) {
      if (answeredAt <= askedAt || !(field in found)) continue
      if (kept === found) kept = { ...found }
      ;(kept as Record<string, unknown>)[field] = value
    }
    return kept
  }

  /** Sends what an earlier run left unanswered. */
  async restore(): Promise<void> {
    const left = Object.entries(await this.#journal.read())
    // they leave the journal with their answer: sent once more at the next start, they would undo what came after them
    for (const [, edits] of left) this.noted += edits.length
    for (const [projectId, edits] of left) void this.save(projectId, edits)
  }

  /** For a window that is about to go. The engine mostly answers at once; what it does not answer waits for the next start. */
  async secure(): Promise<void> {
    if (this.size) await this.#note()
    for (const end = performance.now() + LAST_CHANCE_MS; this.size && performance.now() < end; )
      await new Promise(again => setTimeout(again, 10))
    if (this.noted) await this.#note()
  }

  async #work(): Promise<void> {
    if (this.#sending) return
    this.#sending = true
    for (let next = this.#next(); next; next = this.#next()) {
      const [projectId, edits] = next
      const slow = setTimeout(() => void this.#note(), 50) // most are answered before it is worth a write
      const { data, error } = await this.#send(projectId, edits)
      clearTimeout(slow)
      if (error && (error.status === undefined || error.status >= 500)) {
        void this.#note()
        await new Promise(again => setTimeout(again, RETRY_MS))
        continue
      }
      const refused = data?.refused ?? edits.map(({ id }) => ({ id, title: String(error?.data ?? '') }))
      this.#answered(projectId, edits, refused)
    }
    this.#sending = false
    if (this.noted) void this.#note()
  }

  #next(): [string, Edit[]] | undefined {
    for (const [projectId, edits] of this.#waiting) if (edits.size) return [projectId, [...edits.values()]]
    return undefined
  }

  #answered(projectId: string, sent: Edit[], errors: EditOutcome['refused']): void {
    const now = performance.now()
    const waiting = this.#waiting.get(projectId)!
    // what was changed again meanwhile goes once more, and only that answer counts
    const settled = sent.filter(edit => waiting.get(edit.id) === edit && waiting.delete(edit.id))
    const refused = errors.filter(({ id }) => !waiting.has(id))
    const refusedIds = new Set(refused.map(({ id }) => id))
    for (const { id } of settled) {
      const fields = this.#decided.get(id)
      for (const [field, entry] of fields ?? []) {
        if (entry.answeredAt < now) continue
        if (refusedIds.has(id)) fields!.delete(field)
        else entry.answeredAt = now
      }
    }
    if (!waiting.size) this.#waiting.delete(projectId)
    for (const caller of [...this.#callers]) {
      caller.refused.push(...refused.filter(({ id }) => caller.ids.has(id)))
      for (const { id } of settled) caller.ids.delete(id)
      if (caller.ids.size) continue
      this.#callers.splice(this.#callers.indexOf(caller), 1)
      caller.done({ refused: caller.refused })
    }
    this.#forget(now)
    this.#listener.changed?.()
    if (refused.length) this.#listener.refused?.(projectId, refused)
  }

  #remember(edit: Edit): void {
    const fields = this.#decided.get(edit.id) ?? new Map()
    this.#decided.delete(edit.id) // the latest decisions stand last
    this.#decided.set(edit.id, fields)
    for (const [field, value] of Object.entries(edit.decision)) fields.set(field, { value, answeredAt: Infinity })
  }

  #forget(now: number): void {
    for (const [id, fields] of this.#decided) {
      if ([...fields.values()].some(({ answeredAt }) => answeredAt > now - REMEMBER_MS)) return
      this.#decided.delete(id)
    }
  }

  /** Only when the engine is slow or away: the common case writes nothing. */
  #note(): Promise<void> {
    this.noted = this.size
    this.#listener.changed?.()
    return this.#journal.write(Object.fromEntries([...this.#waiting].map(([id, edits]) => [id, [...edits.values()]])))
  }
}
