/*
 * Feeds made-up key events to the key handler and compares the commands that it runs, in order.
 * Each test gets a handler of its own with a chosen set of true tokens, while the animation frames
 * are collected in one shared list. A frame ends when a test calls the collected functions, so a
 * test decides which presses fall into the same frame.
 */
import { expect, test, vi } from 'vitest'
import { createKeyHandler, groupShortcuts, isPressOf } from './keyboard.ts'

vi.stubGlobal('HTMLElement', class {})
const frames: (() => void)[] = []
vi.stubGlobal('requestAnimationFrame', (next: () => void) => frames.push(next))

/**
 * Adds the key fields to a plain Event. Without a code, the handler uses the key itself as the
 * place on the keyboard.
 */
const pressed = (key: string, more: Partial<KeyboardEvent> = {}, type = 'keydown') =>
  Object.assign(new Event(type) as KeyboardEvent, { key, ...noModifiers, ...more })
const noModifiers = { shiftKey: false, altKey: false, metaKey: false, ctrlKey: false }

/** Makes a key handler that records the commands it has run. */
function keyboard(tokens: string[], missing?: string) {
  const ran: string[] = []
  const state = { rows: groupShortcuts('windows') }
  const press = createKeyHandler({
    rows: () => state.rows,
    tokens: () => Object.fromEntries(tokens.map(token => [token, true])),
    isProvided: action => action !== missing,
    run: action => ran.push(action),
  })
  // The handler asks for the rows at every press, so replacing them here is enough to change the
  // keys.
  const change = (keys: Record<string, string>) => {
    state.rows = groupShortcuts('windows', keys)
  }
  return { press, ran, change }
}

test('changed keys work at once', () => {
  const { press, ran, change } = keyboard(['ratingEnabled'])
  press(pressed('x'))
  change({ 'reject-image': 'R' })
  press(pressed('x'))
  press(pressed('r'))
  expect(ran).toEqual(['REJECT_IMAGE', 'REJECT_IMAGE'])
})

// Both commands match G here, and the first in the order of the table wins. A command that is not
// provided is left out before that choice, so the next one gets the key.
test.each([
  [undefined, 'GRID_VIEW'],
  ['GRID_VIEW', 'TAG_IMAGE'],
])('with the command %s missing, a key that two have runs %s', (missing, expected) => {
  const { press, ran, change } = keyboard(['projectFocused', 'ratingEnabled'], missing)
  change({ 'tag-image': 'G' })
  press(pressed('g'))
  expect(ran).toEqual([expected])
})

test.each([
  ['N', pressed('n'), true],
  ['N', pressed('N', { shiftKey: true }), false],
  ['Shift+N', pressed('N', { shiftKey: true }), true],
  ['Shift+1', pressed('!', { shiftKey: true, code: 'Digit1' }), true],
  [',', pressed(',', { ctrlKey: true }), false],
])('%s is pressed with its own modifiers alone', (keys, event, expected) => {
  expect(isPressOf(event, keys, 'windows')).toBe(expected)
})

test('no key press is lost in a long frame; a held key runs once in it', () => {
  const { press, ran } = keyboard(['projectFocused', 'ratingEnabled'])
  const down = (repeat = false) => pressed('ArrowDown', { repeat })
  // The frame does not end between these four events. The repeated arrow is dropped, while the
  // three separate presses all run.
  for (const event of [pressed('3'), down(), down(true), pressed('4')]) press(event)
  for (const next of frames.splice(0)) next()
  press(down(true))
  expect(ran).toEqual(['RATE_IMAGE_3', 'NEXT_IMAGE', 'RATE_IMAGE_4', 'NEXT_IMAGE'])
})

test('a held key does not open and close the full screen in turns', () => {
  const { press, ran } = keyboard(['canToggleZenMode'])
  // Ends the frame after each event, so that the limit of one command in a frame cannot be what
  // stops the repeats.
  for (const repeat of [false, true, true]) {
    press(pressed('f', { repeat }))
    for (const next of frames.splice(0)) next()
  }
  expect(ran).toEqual(['TOGGLE_ZEN_MODE'])
})

/**
 * The timeStamp of an event has no setter, so it must be defined anew on the object.
 */
const at = (timeStamp: number, event: KeyboardEvent) => Object.defineProperty(event, 'timeStamp', { value: timeStamp })

test('showing the photograph without its preset ends when the key is released, whatever sign it then gives', () => {
  const { press, ran } = keyboard(['projectFocused'])
  const code = 'Minus' // on a German keyboard, with AltGr
  press(at(0, pressed('\\', { code })))
  // The release finds the press by its code, although the key has changed. After 300 ms, more than
  // the threshold of 250, it runs the command a second time; a shorter press would leave the new
  // state on.
  press(at(300, pressed('ß', { code }, 'keyup')))
  expect(ran).toEqual(['TOGGLE_PRE_EDIT_NO_PRESET', 'TOGGLE_PRE_EDIT_NO_PRESET'])
})

test('a key that was released in another window no longer counts as held', () => {
  const { press, ran } = keyboard(['projectFocused'])
  press(at(0, pressed('\\')))
  // A new press that is not a repeat forgets the earlier one even when something else has handled
  // it. Otherwise the release at 300 ms would run the command again.
  press(at(300, Object.defineProperty(pressed('\\'), 'defaultPrevented', { value: true }))) // goes to a text field
  press(at(300, pressed('\\', {}, 'keyup')))
  expect(ran).toEqual(['TOGGLE_PRE_EDIT_NO_PRESET'])
})
