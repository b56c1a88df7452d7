import { heldKey } from '../../core/heldKey.ts'

// How the mouse, a finger or a pen was pressed last. A click does not tell how it began.

const press = { target: null as EventTarget | null, closedMenu: false, number: 0 }
type Click = Pick<MouseEvent, 'detail'>

/** How many pixels a hand may move while it clicks. */
export const CLICK_PX = 3

/** Whether a click only closed a menu. Buttons do not ask: a menu may stay open while one goes on working. */
export const hasClosedMenu = (click?: Click) => press.closedMenu && !isWithoutPress(click)

/**
 * Whether a click beside a dialog or beside photographs is meant as one. Whoever drags from one photograph to the next,
 * or selects text and releases beside its dialog, also sends a click to what is around both. The second click of a
 * double click is not meant either: the first one has just opened the dialog, or closed a list in it.
 */
export const isClickBeside = (click: Click & { target: EventTarget }) =>
  click.detail < 2 && !hasClosedMenu(click) && (press.target === click.target || isWithoutPress(click))

/** Whether nothing was pressed on the keyboard since. */
export const isPressLast = () => press.number === heldKey.presses

/** Keys and screen readers click without a press. */
const isWithoutPress = (click?: Click) => click?.detail === 0

const DOUBLE_CLICK_MS = 300
/** The last click that counted, and the press of the last click. */
let last = { countedAt: Number.NEGATIVE_INFINITY, press: 0 }

/**
 * Whether a click on a photograph's stars or marks only repeats the one before, as in a double click. That one may have
 * hidden its photograph, and another one is in its place. After a key, both clicks are meant. Call it once for each
 * click.
 */
export function isRepeatedClick({ detail, timeStamp }: Click & { timeStamp: number }): boolean {
  const isRepeated = detail > 1 && timeStamp - last.countedAt < DOUBLE_CLICK_MS && press.number === last.press + 1
  last = { countedAt: isRepeated ? last.countedAt : timeStamp, press: press.number }
  return isRepeated
}

/** The press of a mouse button that is not released yet, and whether its click was sent already. */
let unreleased: { event: MouseEvent; isFinished: boolean } | undefined

/**
 * Sends the click of a mouse button that is still pressed, if it is on a photograph or on its stars or marks
 * (`data-clicks-before-keys`). A key that is pressed now is meant for what comes after that click.
 */
export function finishPress(): void {
  const target = unreleased?.event.target
  if (!unreleased || unreleased.isFinished || !(target instanceof Element)) return
  // The mouse may have moved a little, from the lines of a mark to the space between them.
  const pressed = target.closest('button, [data-clicks-before-keys]')
  if (!pressed?.matches('[data-clicks-before-keys]:active:hover')) return
  unreleased.isFinished = true
  target.dispatchEvent(new MouseEvent('click', unreleased.event))
}

function handleClick(event: MouseEvent): void {
  if (!event.isTrusted || isWithoutPress(event)) return
  if (unreleased?.isFinished) {
    event.preventDefault()
    event.stopImmediatePropagation()
  } else if (hasClosedMenu(event) && isOnRow(event.target)) event.preventDefault()
  unreleased = undefined
}

/** Whether a click ticks the box of a row without hitting the box itself. */
const isOnRow = (target: EventTarget | null) =>
  target instanceof Element && !target.closest('button, input') && !!target.closest('label:not([for])')

if (globalThis.document) {
  const notePress = ({ target }: Event) => {
    const isInMenu = target instanceof Element && !!target.closest('[role=menu]')
    const closedMenu = !isInMenu && !!document.querySelector('[role=menu]')
    Object.assign(press, { target, closedMenu, number: heldKey.presses })
  }
  const noteButton = (event: MouseEvent) => {
    unreleased = event.button === 0 ? { event, isFinished: false } : undefined
  }
  const forget = () => {
    unreleased = undefined
  }
  addEventListener('pointerdown', notePress, true)
  addEventListener('mousedown', noteButton, true)
  addEventListener('dragstart', forget, true) // no click follows
  addEventListener('click', handleClick, true)
}
