import { languageOf } from '../../platform/languages.ts'
import { request } from '../clients/engine/request.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectLocale } from '../preferences/select.ts'

/** Stars are answered in between. */
const WRITTEN_TOGETHER = 500

export interface Undecided {
  /** Why what was decided does not lie beside these. Changed ones are other photographs by now, and must not be handed over. */
  failed: Map<string, 'changed' | 'sideFile'>
  /** It lies beside these, but editing programs look for it in the photographs themselves. */
  beside: Set<string>
}
interface Ways {
  /** Photographs that have arrived somewhere get it also when the photographer has cancelled the rest: then none is given. */
  signal?: AbortSignal
  /** They are copies, made to be handed over: then they tell it themselves, too, and so do the `others` copied with them. */
  areForOthers?: boolean
}

/** What was decided goes beside the photographs, where editing programs find it. */
export async function writeSideFiles(
  files: readonly { id: string; path: string; others?: string[] }[],
  { signal, areForOthers }: Ways = {},
): Promise<Undecided> {
  const failed: Undecided['failed'] = new Map()
  const beside = new Set<string>()
  const meta = { language: languageOf(selectLocale(appStore.getState())), for_others: areForOthers }
  for (let at = 0; at < files.length; at += WRITTEN_TOGETHER) {
    const some = files.slice(at, at + WRITTEN_TOGETHER)
    const data = some.map(({ id, path, others }) => ({ type: 'asset' as const, id, attributes: { path, others } }))
    const { data: answer, error } = signal?.aborted
      ? { error: 'cancelled' }
      : await request('writeSideFiles', { body: { data, meta } })
    if (error) for (const { id } of some) failed.set(id, 'sideFile')
    for (const { id, meta } of answer?.errors ?? [])
      if (id) failed.set(id, meta?.problem === 'changed' ? 'changed' : 'sideFile')
    for (const id of answer?.meta?.beside ?? []) beside.add(id)
    if (error || answer?.errors) log.error('Side files could not be written', error ?? answer?.errors)
  }
  return { failed, beside }
}
