import type { MetadataPatch } from '../../platform/engine/contract.ts'
import type { RequestResult } from '../clients/engine/result.ts'
import { afterPaint } from '../core/afterPaint.ts'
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
/** As many as page and engine deal with within a frame. */
export const PORTION = 1000
/** Longer than the engine's data may lie in a queue or on its way. */
const REMEMBER_MS = 120_000

/** The decisions about an image that engine data may not override yet, the last one first. */
interface Decided {
  decision: Decision
  /** When the engine answered: Infinity until then. */
  answeredAt: number
  earlier: Decided | undefined
}
interface Save {
  projectId: string
  edits: readonly Edit[]
  done(outcome: EditOutcome): void
}

/**
 * Decisions on their way to the engine. One request at a time keeps them in order; what comes meanwhile goes together
 * with the next one. They are sent until they are answered, and nothing that the engine read before it knew them
 * overrides them. Thousands at once are drawn first, then noted, then sent in portions, between which others go.
 */
export class UnsavedEdits {
  readonly #send: Send
  readonly #journal: EditJournal
  readonly #listener: Partial<Listener>
  readonly #waiting = new Map<string, Map<string, Edit>>()
  readonly #callers: { ids: Set<string>; refused: EditOutcome['refused']; done: Save['done'] }[] = []
  /** Refusals of a project that are told when nothing of it waits any more: once for each key press. */
  readonly #refused = new Map<string, Map<string, EditOutcome['refused'][number]>>()
  readonly #decided = new Map<string, Decided>()
  /** Made, but not looked at before the next paint. */
  #made: Save[] = []
  #sending = false
  /** The journal has entries. */
  #isNoted = false

  /** How many wait while the engine is slow or away. */
  noted = 0

  constructor(send: Send, journal: EditJournal, listener: Partial<Listener> = {}) {
    this.#send = send
    this.#journal = journal
    this.#listener = listener
  }

  /** How many images have a decision that the engine has not answered. */
  get size(): number {
    this.#takeIn()
    let size = 0
    for (const edits of this.#waiting.values()) size += edits.size
    return size
  }

  isWaiting(id: string): boolean {
    for (const edits of this.#waiting.values()) if (edits.has(id)) return true
    return false
  }

  /** Resolves when the engine has answered them all, however long that takes. */
  save(projectId: string, edits: readonly Edit[]): Promise<EditOutcome> {
    if (!edits.length) return Promise.resolve({ refused: [] })
    const { promise, resolve } = Promise.withResolvers<EditOutcome>()
    this.#made.push({ projectId, edits, done: resolve })
    if (edits.length > PORTION) afterPaint(() => this.#takeIn())
    else this.#takeIn()
    return promise
  }

  /**
   * Engine data for an image, less what the photographer decided meanwhile. `askedAt` is the moment (`performance.now`)
   * at which the data was asked for or reported.
   */
  keep(id: string, found: Partial<Asset>, askedAt: number): Partial<Asset> {
    this.#takeIn()
    let decision: Decision = {}
    for (let last = this.#decided.get(id); last && last.answeredAt > askedAt; last = last.earlier)
      decision = { ...last.decision, ...decision }
    const fields = Object.entries(decision).filter(([field]) => field in found)
    return fields.length ? { ...found, ...Object.fromEntries(fields) } : found
  }

  /** Sends what an earlier run left unanswered. */
  async restore(): Promise<void> {
    const left = Object.entries(await this.#journal.read())
    // they leave the journal with their answer: sent once more at the next start, they would undo what came after them
    this.#isNoted ||= left.length > 0
    for (const [projectId, edits] of left) void this.save(projectId, edits)
  }

  /**
   * For a window that is about to go. The engine mostly answers at once; what it does not answer waits for the next start.
   * False when neither took it: on a full disk.
   */
  async secure(): Promise<boolean> {
    const note = () =>
      this.#note().then(
        () => true,
        () => !this.size,
      )
    let isKept = !this.size || (await note())
    for (const end = performance.now() + LAST_CHANCE_MS; this.size && performance.now() < end; )
      await new Promise(again => setTimeout(again, 10))
    if (this.#isNoted) isKept = await note()
    return isKept || !this.size
  }

  #takeIn(): void {
    if (!this.#made.length) return
    const made = this.#made
    this.#made = []
    for (const { projectId, edits, done } of made) {
      const waiting = this.#waiting.get(projectId) ?? new Map<string, Edit>()
      this.#waiting.set(projectId, waiting)
      const refused = this.#refused.get(projectId)
      for (const edit of edits) {
        const earlier = waiting.get(edit.id)
        if (earlier) waiting.delete(edit.id) // the latest stand last
        waiting.set(edit.id, earlier ? joined(earlier, edit) : edit)
        refused?.delete(edit.id)
        this.#remember(edit)
      }
      this.#callers.push({ ids: new Set(edits.map(({ id }) => id)), refused: [], done })
    }
    this.#listener.changed?.()
    // else a crash would bring back what was decided before, or lose what has not been sent
    if (this.#isNoted || this.size > PORTION) void this.#note()
    void this.#work()
  }

  async #work(): Promise<void> {
    if (this.#sending) return
    this.#sending = true
    for (let next = this.#next(); next; next = this.#next()) {
      const [projectId, edits] = next
      const slow = setTimeout(() => this.#wait(), 50) // most are answered before it is worth a write
      const { data, error } = await this.#send(projectId, edits)
      clearTimeout(slow)
      if (error && (error.status === undefined || error.status >= 500)) {
        this.#wait()
        await new Promise(again => setTimeout(again, RETRY_MS))
        continue
      }
      const refused = data?.refused ?? edits.map(({ id }) => ({ id, title: String(error?.data ?? '') }))
      this.#answered(projectId, edits, refused)
    }
    this.#sending = false
    if (this.#isNoted) void this.#note()
  }

  /** The latest first: a star that is given meanwhile need not wait for thousands. */
  #next(): [string, Edit[]] | undefined {
    for (const [projectId, edits] of this.#waiting)
      if (edits.size) return [projectId, [...edits.values()].slice(-PORTION)]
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
      let answered = this.#decided.get(id)
      for (; answered?.answeredAt === Infinity; answered = answered.earlier) answered.answeredAt = now
      if (!refusedIds.has(id)) continue
      if (answered) this.#decided.set(id, answered)
      else this.#decided.delete(id)
    }
    const told = this.#refused.get(projectId) ?? new Map()
    for (const refusal of refused) told.set(refusal.id, refusal)
    this.#refused.set(projectId, told)
    if (!waiting.size) {
      this.#waiting.delete(projectId)
      this.#refused.delete(projectId)
    }
    for (const caller of [...this.#callers]) {
      caller.refused.push(...refused.filter(({ id }) => caller.ids.has(id)))
      for (const { id } of settled) caller.ids.delete(id)
      if (caller.ids.size) continue
      this.#callers.splice(this.#callers.indexOf(caller), 1)
      caller.done({ refused: caller.refused })
    }
    this.#forget(now)
    this.noted = 0
    this.#listener.changed?.()
    if (!waiting.size && told.size) this.#listener.refused?.(projectId, [...told.values()])
  }

  #remember({ id, decision }: Edit): void {
    const former = this.#decided.get(id)
    let earlier = former
    while (earlier && isCovered(earlier.decision, decision)) earlier = earlier.earlier
    if (former) this.#decided.delete(id) // the latest decisions stand last
    this.#decided.set(id, { decision, answeredAt: Infinity, earlier })
  }

  #forget(now: number): void {
    for (const [id, { answeredAt }] of this.#decided) {
      if (answeredAt > now - REMEMBER_MS) return
      this.#decided.delete(id)
    }
  }

  /** The engine is slow or away: the photographer will read of it, and a crash must lose nothing. */
  #wait(): void {
    this.noted = this.size
    this.#listener.changed?.()
    if (!this.#isNoted) void this.#note()
  }

  /** The common case writes nothing: one decision, answered at once. */
  #note(): Promise<void> {
    this.#isNoted = this.size > 0
    return this.#journal.write(Object.fromEntries([...this.#waiting].map(([id, edits]) => [id, [...edits.values()]])))
  }
}

function isCovered(earlier: Decision, decision: Decision): boolean {
  for (const field in earlier) if (!(field in decision)) return false
  return true
}

function joined(earlier: Edit, { id, decision, attributes }: Edit): Edit {
  return {
    id,
    decision: { ...earlier.decision, ...decision },
    attributes: { ...earlier.attributes, ...attributes },
  }
}
