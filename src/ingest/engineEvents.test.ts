/*
 * Feeds engine events straight into the handlers of `ingestEvents` and checks what reaches the
 * shared app store, the toast queue and the modal state. The first test follows backup reports
 * through progress, a held-back result and the request sent when its toast closes. The second
 * drives mounts and unmounts through the offers for memory cards. Both depend on the order of
 * their steps, because store, toasts and waiting cards carry over from one step to the next.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import type { EngineEvents } from '../../platform/engine/contract.ts'
import { appStore } from '../app/store.ts'
import { appHistory } from '../core/appHistory.ts'
import { hideModal, showModal } from '../ui/modal/state.ts'
import { toastQueue } from '../ui/toasts/toast.ts'
import { ingestEvents } from './engineEvents.ts'
import { thumbnailKey } from './thumbnails.ts'
import { cardOffersWorkflow } from './workflows.ts'

const sent: string[] = []
/**
 * The mocked route check reads this variable when it is called, so a test can switch deferral on
 * and off midway.
 */
let isHeldBack = false
vi.mock('../ui/toasts/deferringRoute.ts', () => ({ deferringRoute: () => isHeldBack }))

beforeAll(() => {
  // Records just the message names, in the order in which they are sent.
  const messages = { send: (name: string) => sent.push(name) }
  Object.assign(tessaryApi, { messages })
})

test('the progress of a backup is kept until it ends, and its result is shown once messages are allowed', async () => {
  const report = (id: string, attributes: object) =>
    ingestEvents.ingest_backup_status_changed!({
      data: { type: 'project', id, attributes: { total_backups: 8, ...attributes } },
    } as EngineEvents['ingest_backup_status_changed'])
  const running = () => appStore.getState().projects.backupsInProgress

  report('a-1', { status: 'Copying', assets_backed_up: 3, num_destinations: 2 })
  expect(running()).toEqual({ a1: { assetsBackedUp: 3, totalBackups: 8, numDestinations: 2 } })

  // From here on results have to wait. The second report for a-1 must replace the first, and the
  // interruption of b-2 must discard its waiting failure.
  isHeldBack = true
  const failed_destinations = ['/Volumes/Backup/Photos/2024', '/Users/ann/Pictures']
  report('a-1', { status: 'CompletedWithErrors', failed_files: 1, failed_destinations })
  report('a-1', { status: 'CompletedWithErrors', failed_files: 2, failed_destinations })
  report('b-2', { status: 'Failed', failed_destinations })
  report('b-2', { status: 'Interrupted' })
  expect(running()).toEqual({})
  expect(toastQueue.current()).toEqual([])
  isHeldBack = false
  // The flag is cleared before the route changes, so that whatever reacts to the navigation
  // already reads false.
  appHistory.push('/projects')
  const destinations = 'Backup/…/2024, Pictures'
  await expect
    .poll(() => toastQueue.current())
    .toMatchObject([
      {
        content: { messageId: 'ingest.backup.completedWithErrors', values: { failedCount: 2, destinations } },
        persistent: true,
      },
    ])
  const asked = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response(null, { status: 204 }))
  toastQueue.current()[0]!.onClose!()
  // The request uses the id with its dash, a-1, although the store keeps the progress under a1.
  await expect
    .poll(() => asked.mock.calls.map(([address]) => String(address)))
    .toEqual([expect.stringMatching(/ingest\/a-1\/backup$/)])
})

test('a card inserted during other work is offered, and the next one when no dialog is open', async () => {
  cardOffersWorkflow(appStore)
  const drive = (type: 'DigitalCard' | 'HardDisk', id: string) => ({
    data: { type, id, attributes: { type, volume_name: 'EOS' } },
  })
  const offered = () => appStore.getState().modals.activeModal
  const mount = (type: 'DigitalCard' | 'HardDisk', id = '/Volumes/EOS/') => {
    // Emptied first, so the result holds only the messages of this mount, followed by the active
    // dialog.
    sent.length = 0
    ingestEvents.drive_mounted!(drive(type, id))
    return [...sent, offered()]
  }
  appHistory.push('/onboarding/welcome')
  expect(mount('DigitalCard')).toEqual([undefined])
  appHistory.push('/project/loupe')
  expect(mount('HardDisk')).toEqual([undefined])
  const prompt = { type: 'ingest-prompt', mountPoint: '/Volumes/EOS', entrypoint: 'card_insert' }
  expect(mount('DigitalCard')).toEqual(['window/bring-to-front', prompt])
  // The prompt for EOS is still open, so these two cards have to wait. GONE is unmounted before
  // its turn and must not be offered.
  mount('DigitalCard', '/Volumes/SECOND')
  mount('DigitalCard', '/Volumes/GONE')
  const picture = () => thumbnailKey({ path: '/Volumes/EOS/A', filename: 'A', types: ['JPG'] }, 160)
  const before = picture()
  ingestEvents.drive_unmounted!(drive('DigitalCard', '/Volumes/GONE'))
  expect(picture()).not.toBe(before) // the next card may have files with the same names
  appStore.dispatch(showModal({ type: 'ship' })) // the question has not been answered yet
  // Index 1 is the dialog only if exactly one message was sent before it.
  expect(mount('DigitalCard')[1]).toMatchObject({ type: 'ship' })
  // SECOND has waited longer, so it comes before EOS, which was mounted again later.
  for (const mountPoint of ['/Volumes/SECOND', '/Volumes/EOS']) {
    appStore.dispatch(hideModal())
    await vi.waitFor(() => expect(offered()).toMatchObject({ mountPoint }))
  }
  appStore.dispatch(hideModal())
  // Gives a wrongly remembered card the chance to appear before its absence is checked.
  await new Promise(done => setTimeout(done))
  expect(offered()).toBeUndefined()
})
