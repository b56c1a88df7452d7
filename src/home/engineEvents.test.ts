import { expect, test } from 'vitest'
import type { ProjectResource } from '../../platform/engine/contract.ts'
import '../app/store.ts'
import { toastQueue } from '../ui/toasts/toast.ts'
import { projectEvents } from './engineEvents.ts'

test('a scan that has stopped says why, until it continues', async () => {
  const data = { type: 'project', id: 'p', attributes: { name: 'Ana & Ben', status: 1 } } as ProjectResource
  const report = (...titles: string[]) =>
    projectEvents.project_status_changed!({ data, meta: { errors: titles.map(title => ({ title })) } })
  const shown = (contents: unknown[]) =>
    expect.poll(() => toastQueue.current().map(({ content }) => content)).toEqual(contents)

  report('The disk is full')
  await shown([{ messageId: 'projects.scan.diskFull' }])
  report('A picture made the engine fail')
  await shown([{ messageId: 'projects.scan.stopped', values: { name: 'Ana & Ben' } }])
  report()
  await shown([])
})
