import { languageOf } from '../../platform/languages.ts'
import { request } from '../clients/engine/request.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectLocale } from '../preferences/select.ts'

/** Side files are written in portions, so that the engine can save a star in between. */
const WRITTEN_TOGETHER = 500

interface SideFileProblems {
  /**
   * Photographs whose side file could not be written, with the reason. A `changed` file is another photograph by now
   * and must not be handed over.
   */
  failed: Map<string, 'changed' | 'sideFile'>
  /** The `failed` photographs whose side file belongs to another photograph for as long as the two share a name. */
  nameTaken: Set<string>
  /** Photographs that have their side file, although editing programs look for decisions in the photograph itself. */
  beside: Set<string>
}
interface SideFileOptions {
  /**
   * Cancels the rest. Leave it out for photographs that have already arrived somewhere: they get their side files even
   * after the photographer has cancelled.
   */
  signal?: AbortSignal
  /**
   * Whether the files are copies made to be handed over. Decisions are then also written into the copies themselves,
   * and into the `others` copied with them.
   */
  areForOthers?: boolean
}

/** Writes the photographer's decisions beside the photographs, where editing programs find them. */
export async function writeSideFiles(
  files: readonly { id: string; path: string; others?: string[] }[],
  { signal, areForOthers }: SideFileOptions = {},
): Promise<SideFileProblems> {
  const failed: SideFileProblems['failed'] = new Map()
  const nameTaken = new Set<string>()
  const beside = new Set<string>()
  const meta = { language: languageOf(selectLocale(appStore.getState())), for_others: areForOthers }
  // A RAW file and a JPEG with one name share a side file, so they go in one portion.
  const shots = [...Map.groupBy(files, ({ path }) => path.replace(/\.\w+$/, '').toLowerCase()).values()]
  for (let at = 0; at < shots.length; at += WRITTEN_TOGETHER) {
    const some = shots.slice(at, at + WRITTEN_TOGETHER).flat()
    const data = some.map(({ id, path, others }) => ({ type: 'asset' as const, id, attributes: { path, others } }))
    const { data: answer, error } = signal?.aborted
      ? { error: 'cancelled' }
      : await request('writeSideFiles', { body: { data, meta } })
    if (error) for (const { id } of some) failed.set(id, 'sideFile')
    for (const { id, meta } of answer?.errors ?? []) {
      if (id) failed.set(id, meta?.problem === 'changed' ? 'changed' : 'sideFile')
      if (id && meta?.problem === 'nameTaken') nameTaken.add(id)
    }
    for (const id of answer?.meta?.beside ?? []) beside.add(id)
    if (error || answer?.errors) log.error('Side files could not be written', error ?? answer?.errors)
  }
  return { failed, nameTaken, beside }
}
