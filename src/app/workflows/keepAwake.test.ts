/*
 * Plays a card copy and a backup against a simulated wake lock, with fake timers, and checks after
 * each change whether the lock is held. The simulated browser can refuse the lock, as a hidden
 * window does.
 */
import { expect, test, vi } from 'vitest'
import { appHistory } from '../../core/appHistory.ts'
import { ENGINE_GIVEN_UP, routes } from '../../core/routes.ts'
import type { IncompleteIngestion } from '../../projects/model/project.ts'
import { backupFinished, backupProgressUpdated, ingestionStatusUpdated } from '../../projects/state.ts'
import { appStore } from '../store.ts'
import { keepAwakeWorkflow } from './keepAwake.ts'

vi.mock('../persistence/appPersistor.ts', () => ({}))
vi.useFakeTimers()

test('the computer is kept awake while it copies or backs up, and no longer', async () => {
  const { dispatch } = appStore
  let held: { released: boolean } | undefined
  let isHidden = false
  const request = async () => {
    if (isHidden) throw new DOMException('The page is not visible', 'NotAllowedError')
    expect(held?.released, 'there is never a second lock').not.toBe(false)
    const lock = { released: false, release: async () => void (lock.released = true) }
    return (held = lock)
  }
  vi.stubGlobal('navigator', { wakeLock: { request } })
  keepAwakeWorkflow(appStore)
  const isAwake = async () => {
    // Matches the interval of the workflow, so exactly one look at the state happens before the
    // answer.
    await vi.advanceTimersByTimeAsync(30_000)
    return held?.released === false
  }
  const copy = (status: string) => dispatch(ingestionStatusUpdated({ id: 'card', status } as IncompleteIngestion))
  const backUp = () =>
    dispatch(backupProgressUpdated({ projectId: 'p', totalBackups: 9, assetsBackedUp: 1, numDestinations: 1 }))

  expect(await isAwake()).toBe(false)
  copy('Copying')
  expect(await isAwake()).toBe(true)
  // A second look during the same copy must leave the lock as it is.
  expect(await isAwake()).toBe(true)
  copy('Interrupted')
  expect(await isAwake(), 'the card was pulled out').toBe(false)

  backUp()
  expect(await isAwake()).toBe(true)
  // Imitates a window that gets hidden: the browser releases the lock by itself and refuses new
  // requests.
  held!.released = isHidden = true
  expect(await isAwake()).toBe(false)
  isHidden = false
  expect(await isAwake(), 'the window is visible again').toBe(true)
  dispatch(backupFinished({ projectId: 'p' }))
  expect(await isAwake()).toBe(false)

  backUp()
  expect(await isAwake()).toBe(true)
  // The backup is still recorded as running here, so only the final error page can end the lock.
  appHistory.replace(routes.errorPage, { errorCode: ENGINE_GIVEN_UP })
  expect(await isAwake(), 'the engine was given up').toBe(false)
})
