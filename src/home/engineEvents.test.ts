import { beforeAll, expect, test, vi } from 'vitest'
import type { ProjectResource } from '../../platform/engine/contract.ts'

beforeAll(() => {
  vi.stubGlobal('Worker', EventTarget) // no picture is decoded here
  vi.stubGlobal('window', { tessaryApi: { environment: { quorrinPort: 0 } } })
  vi.stubGlobal('tessaryApi', { environment: { platform: 'windows' }, log: { warn() {} } })
})

test('a scan that stands still says why, and no longer once it goes on', async () => {
  await import('../app/store.ts')
  const { toastQueue } = await import('../ui/toasts/toast.ts')
  const { projectEvents } = await import('./engineEvents.ts')
  const data = { type: 'project', id: 'p', attributes: { name: 'Ana & Ben', status: 1 } } as ProjectResource
  const report = (...titles: string[]) =>
    projectEvents.project_status_changed!({ data, meta: { errors: titles.map(title => ({ title })) } })
  const shown = (contents: unknown[]) =>
    vi.waitFor(() => expect(toastQueue.current().map(({ content }) => content)).toEqual(contents))

  report('The disk is full')
  await shown([{ messageId: 'projects.scan.diskFull' }])
  report('A picture made the engine fail')
  await shown([{ messageId: 'projects.scan.stopped', values: { name: 'Ana & Ben' } }])
  report()
  await shown([])
})
