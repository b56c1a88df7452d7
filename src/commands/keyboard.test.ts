import { expect, test, vi } from 'vitest'
import { createKeyHandler, groupShortcuts } from './keyboard.ts'

vi.stubGlobal('HTMLElement', class {})
vi.stubGlobal('requestAnimationFrame', (next: () => void) => next())

test('keys follow the photographer as soon as they are changed', () => {
  const ran: string[] = []
  let rows = groupShortcuts('windows')
  const handle = createKeyHandler(
    () => rows,
    () => ({ ratingEnabled: true }),
    action => ran.push(action),
  )
  const press = (key: string) => {
    const event = new Event('keydown') as KeyboardEvent
    handle(Object.assign(event, { key, shiftKey: false, altKey: false, metaKey: false, ctrlKey: false }))
  }
  press('x')
  rows = groupShortcuts('windows', { 'reject-image': 'R' })
  press('x')
  press('r')
  expect(ran).toEqual(['REJECT_IMAGE', 'REJECT_IMAGE'])
})
