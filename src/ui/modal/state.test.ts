/*
 * Runs the modal reducer through a series of openings and closings, and compares the type of the
 * active dialog after each.
 */
import { expect, test } from 'vitest'
import type { ModalRequest } from './requests.ts'
import { hideModal, modal, showModal } from './state.ts'

test('a dialog that must be answered returns when another one closes', () => {
  const update = { type: 'update-ready' } as const
  const others = (['preferences', 'ship'] as const).map(type => ({ type }) as ModalRequest)
  const shown = [...[update, ...others].map(showModal), hideModal(), hideModal()]
  let state = modal.getInitialState()
  const types = shown.map(action => {
    // Preferences can be closed, so ship replaces it for good, while update-ready waits behind
    // both.
    state = modal.reducer(state, action)
    return state.activeModal?.type
  })
  expect(types).toEqual(['update-ready', 'preferences', 'ship', 'update-ready', undefined])
})
