/*
 * Runs the end of a card copy on the app's store with a stubbed engine, and tells from the
 * recorded DELETE requests when the copies of a shoot are forgotten.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { ProjectStatus } from '../../../platform/engine/contract.ts'
import { appStore } from '../../app/store.ts'
import type { IncompleteIngestion, Project } from '../../projects/model/project.ts'
import { ingestionStatusUpdated, projectsFetched } from '../../projects/state.ts'
import { ingestEndsWorkflow } from './ingestEnds.ts'

const asked: string[] = []

beforeAll(() => {
  vi.stubGlobal('fetch', async (address: string, { method }: { method: string }) => {
    asked.push(`${method} ${new URL(address).pathname}`)
    return Response.json({ data: [] })
  })
})

test('a second card copied into a shoot before it opens is neither stopped nor forgotten', async () => {
  ingestEndsWorkflow(appStore)
  // With startedAt 1 the copy seems to have run for decades, so the minimum time of the progress
  // page has passed and no timer delays the test.
  const tell = (id: string, status: string) =>
    appStore.dispatch(ingestionStatusUpdated({ id, projectId: 'p', status, startedAt: 1 } as IncompleteIngestion))
  const list = (status: number) => {
    const project = { id: 'p', name: 'p', path: '/p', status, lastAccessed: '2026-01-01' } as Project
    appStore.dispatch(projectsFetched({ projects: [project] }))
  }
  const stopped = () => asked.filter(request => request.startsWith('DELETE'))

  list(ProjectStatus.None)
  tell('first', 'Complete')
  tell('second', 'Copying')
  list(ProjectStatus.Discovered)
  // Lets the promise chain started by the status change run on, so that a DELETE sent too early
  // would already be recorded.
  await new Promise(setImmediate)
  expect(stopped()).toEqual([])
  tell('second', 'Complete')
  await expect.poll(() => stopped().sort()).toEqual(['DELETE /ingest/first', 'DELETE /ingest/second'])
})
