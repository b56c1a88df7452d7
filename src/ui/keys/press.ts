import { heldKey } from '../../core/heldKey.ts'

// What a click does not tell: how the press of the mouse, finger or pen began to which it belongs.

const press = { target: null as EventTarget | null, closedMenu: false, number: 0 }

/** How many pixels a hand may move while it clicks. */
export const CLICK_PX = 3

/** Whether a click only closed a menu. Buttons do not ask: a menu may stay open while one goes on working. */
export const hasClosedMenu = (click?: { detail: number }) => press.closedMenu && !isWithoutPress(click)

/**
 * Whether a click beside a dialog or beside photographs is meant as one. Whoever drags from one photograph to the next,
 * or selects text and releases beside its dialog, also sends a click to what is around both.
 */
export const isClickBeside = (click: { target: EventTarget; detail: number }) =>
  !hasClosedMenu(click) && (press.target === click.target || isWithoutPress(click))

/** Keys and screen readers click without a press. */
const isWithoutPress = (click?: { detail: number }) => click?.detail === 0

let clicked = { at: Number.NEGATIVE_INFINITY, press: 0 }
const DOUBLE_CLICK_MS = 300

/**
 * Whether a click on a photograph's stars or marks is the second of a double click. The first one may have hidden that
 * photograph, and another one is in its place. After a key, both clicks are meant.
 */
export function isSecondClick({ detail, timeStamp }: { detail: number; timeStamp: number }): boolean {
  const isSecond = detail === 2 && timeStamp - clicked.at < DOUBLE_CLICK_MS && press.number === clicked.press + 1
  clicked = { at: timeStamp, press: press.number }
  return isSecond
}

/** The press of the mouse whose click is still to come, or has been sent already. */
let open: { event: MouseEvent; isFinished: boolean } | undefined

/**
 * Sends the click of a mouse button that is still pressed, if it is on a photograph or on its stars or marks
 * (`data-clicks-before-keys`). A key that is pressed now is meant for what comes after that click.
 */
export function finishPress(): void {
  const target = open?.event.target
  if (!open || open.isFinished || !(target instanceof Element) || !target.matches(':active:hover')) return
  if (!target.closest('button, [data-clicks-before-keys]')?.matches('[data-clicks-before-keys]')) return
  open.isFinished = true
  target.dispatchEvent(new MouseEvent('click', open.event))
}

function handleClick(event: MouseEvent): void {
  if (!event.isTrusted) return
  const { target } = event
  if (open?.isFinished) event.stopImmediatePropagation()
  // A click on a caption would tick its box.
  const isOnCaption = target instanceof Element && !target.closest('button, input') && !!target.closest('label')
  if (open?.isFinished || (isOnCaption && hasClosedMenu(event))) event.preventDefault()
  open = undefined
}

if (globalThis.document) {
  const notePress = ({ target }: Event) => {
    const isInMenu = target instanceof Element && !!target.closest('[role=menu]')
    const closedMenu = !isInMenu && !!document.querySelector('[role=menu]')
    Object.assign(press, { target, closedMenu, number: heldKey.presses })
  }
  addEventListener('pointerdown', notePress, true)
  addEventListener('mousedown', event => (open = event.button === 0 ? { event, isFinished: false } : undefined), true)
  addEventListener('dragstart', () => (open = undefined), true) // no click follows
  addEventListener('click', handleClick, true)
}
