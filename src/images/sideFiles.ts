import { languageOf } from '../../platform/languages.ts'
import { request } from '../clients/engine/request.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectLocale } from '../preferences/select.ts'

/** Stars are answered in between. */
const WRITTEN_TOGETHER = 500

/**
 * What was decided goes beside the photographs, where editing programs find it. Gives the images for which it could not, and
 * why: changed ones are other photographs by now, and must not be handed over.
 * Those that have arrived somewhere get it also when the photographer has cancelled the rest: then no signal is given.
 */
export async function writeSideFiles(
  files: readonly { id: string; path: string }[],
  signal?: AbortSignal,
): Promise<Map<string, 'changed' | 'sideFile'>> {
  const failed = new Map<string, 'changed' | 'sideFile'>()
  const meta = { language: languageOf(selectLocale(appStore.getState())) }
  for (let at = 0; at < files.length; at += WRITTEN_TOGETHER) {
    const some = files.slice(at, at + WRITTEN_TOGETHER)
    const data = some.map(({ id, path }) => ({ type: 'asset' as const, id, attributes: { path } }))
    const { data: answer, error } = signal?.aborted
      ? { error: 'cancelled' }
      : await request('writeSideFiles', { body: { data, meta } })
    if (error) for (const { id } of some) failed.set(id, 'sideFile')
    for (const { id, meta } of answer?.errors ?? [])
      if (id) failed.set(id, meta?.problem === 'changed' ? 'changed' : 'sideFile')
    if (error || answer?.errors) log.error('Side files could not be written', error ?? answer?.errors)
  }
  return failed
}
