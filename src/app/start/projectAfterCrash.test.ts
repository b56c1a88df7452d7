/*
 * Plays several pages in a row over one `sessionStorage`, as a browser tab keeps it across
 * reloads. Calling `leave` before the next `begin` stands for a reload, and leaving it out stands
 * for a crash.
 */
import { configureStore } from '@reduxjs/toolkit'
import { expect, test, vi } from 'vitest'
import { projectActivated } from '../../core/actions.ts'

test('a page reopens its project after every reload, but only once after a crash', async () => {
  const kept = new Map<string, string>()
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => kept.set(key, text),
  })
  let leave = () => {}
  vi.stubGlobal('addEventListener', (_: string, listener: () => void) => (leave = listener))
  /** Returns the project that a new page would open, and opens it. */
  const begin = async () => {
    // Gives each page a fresh `cameBack`, while `kept` lives on.
    vi.resetModules()
    const { listeners } = await import('../../core/listeners.ts')
    const { rememberOpenProject, projectBeforeCrash } = await import('./projectAfterCrash.ts')
    rememberOpenProject()
    const project = projectBeforeCrash()
    const store = configureStore({ reducer: () => null, middleware: get => get().concat(listeners.middleware) })
    store.dispatch(projectActivated({ id: 'wedding' }))
    return project
  }
  expect(await begin()).toBeUndefined()
  expect(await begin(), 'after a crash').toBe('wedding')
  expect(await begin(), 'after another one at once').toBeUndefined()
  // The second round matters: the page before it came back to its project, so its note says
  // `again` until `leave` resets it.
  for (let times = 0; times < 2; times++) {
    leave()
    expect(await begin(), 'after a reload').toBe('wedding')
  }
})
