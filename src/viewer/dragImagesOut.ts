import { request } from '../clients/engine/request.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectSelectedIdSet } from '../images/select.ts'

/**
 * Makes ready what a drag of this thumbnail takes to another program: the files of all that is selected, or of this
 * image alone. A drag carries only what lies ready when it begins, so they are asked for at the press.
 */
export async function prepareImagesToDrag(id: string): Promise<void> {
  const press = new AbortController()
  const end = () => press.abort() // later, the files would go with another drag
  for (const event of ['pointerup', 'pointercancel']) addEventListener(event, end, { signal: press.signal })

  const selected = selectSelectedIdSet(appStore.getState())
  const ids = selected.has(id) ? [...selected] : [id]
  const body = { data: ids.map(image => ({ type: 'asset' as const, id: image })) }
  const { data, error } = await request('listFiles', { query: { _check: true }, body }, { signal: press.signal })
  if (press.signal.aborted) return
  if (error) log.error('The files to drag could not be listed', JSON.stringify(error))
  tessaryApi.messages.send('ondragstart', data?.data.map(({ attributes }) => attributes.path) ?? [])
}
