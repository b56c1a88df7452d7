import { expect, test, vi } from 'vitest'
import { createKeyHandler, groupShortcuts } from './keyboard.ts'

vi.stubGlobal('HTMLElement', class {})
const frames: (() => void)[] = []
vi.stubGlobal('requestAnimationFrame', (next: () => void) => frames.push(next))

const pressed = (key: string, repeat = false) =>
  Object.assign(new Event('keydown') as KeyboardEvent, { key, repeat, ...noModifiers })
const noModifiers = { shiftKey: false, altKey: false, metaKey: false, ctrlKey: false }

test('keys follow the photographer as soon as they are changed', () => {
  const ran: string[] = []
  let rows = groupShortcuts('windows')
  const handle = createKeyHandler(
    () => rows,
    () => ({ ratingEnabled: true }),
    action => ran.push(action),
  )
  handle(pressed('x'))
  rows = groupShortcuts('windows', { 'reject-image': 'R' })
  handle(pressed('x'))
  handle(pressed('r'))
  expect(ran).toEqual(['REJECT_IMAGE', 'REJECT_IMAGE'])
})

test('no key press is lost in a long frame; a held key runs once in it', () => {
  const ran: string[] = []
  const rows = groupShortcuts('windows')
  const tokens = { ratingEnabled: true, projectFocused: true }
  const handle = createKeyHandler(
    () => rows,
    () => tokens,
    action => ran.push(action),
  )
  for (const event of [pressed('3'), pressed('ArrowDown'), pressed('ArrowDown', true), pressed('4')]) handle(event)
  for (const next of frames.splice(0)) next()
  handle(pressed('ArrowDown', true))
  expect(ran).toEqual(['RATE_IMAGE_3', 'NEXT_IMAGE', 'RATE_IMAGE_4', 'NEXT_IMAGE'])
})
