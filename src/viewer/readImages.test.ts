/*
 * Checks how overlapping readings of images settle, with the engine call replaced by promises that
 * the test resolves by hand. Calls are kept in the order they were made, so the answers can arrive
 * in another order.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import type { AssetsDocument } from '../../platform/engine/contract.ts'
import { storeWith } from '../../test/smallProject.ts'
import { appStore, provideStore } from '../core/store.ts'
import { readImages } from './readImages.ts'

type Answer = { data: AssetsDocument }
const asked: { project: string; answer(names: string[]): void }[] = []
// Vitest moves this call above the imports, so the factory may use `asked` only inside the
// function, which runs later.
vi.mock('../clients/engine/assets.ts', () => ({
  readAssets: (project: string) =>
    new Promise<Answer>(resolve =>
      asked.push({
        project,
        answer: names =>
          resolve({
            data: { data: names.map(id => ({ type: 'asset', id, attributes: { path: `/${id}`, file_types: [] } })) },
          } as unknown as Answer),
      }),
    ),
}))
beforeAll(() => provideStore(storeWith({})))
const shown = () => appStore.getState().images.images.ids

test('the latest of several readings is shown, and a reading of another shoot does not replace it', async () => {
  const { projectId } = appStore.getState().images
  const readings = [projectId!, projectId!, 'another shoot'].map(project => readImages(project))
  // The answers come in reverse. The reading behind `asked[0]` finds a later one for its project
  // and takes over that one's result, so it is true as well although 'old' is never stored.
  asked[2]!.answer(['theirs'])
  asked[1]!.answer(['new'])
  asked[0]!.answer(['old'])
  expect(await Promise.all(readings)).toEqual([true, true, true])
  expect(shown()).toEqual(['new'])
})
