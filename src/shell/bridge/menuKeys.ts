import type { MenuItem } from '../channels.ts'

type Keys = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>

/**
 * Returns the enabled menu item whose accelerator ("CmdOrCtrl+Shift+Z") is pressed. The function is sent to the page as
 * text, so it uses nothing from outside.
 */
export function findMenuItem(menu: readonly MenuItem[], event: Keys, isMac: boolean): MenuItem | undefined {
  const names: Record<string, string> = {
    ' ': 'space',
    arrowup: 'up',
    arrowdown: 'down',
    arrowleft: 'left',
    arrowright: 'right',
    esc: 'escape',
    return: 'enter',
    plus: '+',
  }
  const nameOf = (key: string) => names[key.toLowerCase()] ?? key.toLowerCase()
  const pressed = new Set([nameOf(event.key)])
  // With Alt or Shift, a key produces another character than its cap shows, so the cap counts too. Letters are compared
  // only by character: on a German keyboard, "Y" is in another place and would be taken for "Z".
  const cap = /^[a-z0-9]$/i.test(event.key) ? undefined : /^(?:Key|Digit)(.)$/.exec(event.code)?.[1]
  if (cap) pressed.add(cap.toLowerCase())
  if (/^Numpad\d$/.test(event.code)) pressed.add(`num${event.code.slice(-1)}`)

  const matches = (accelerator: string) => {
    const parts = accelerator.split(/\+(?=.)/).map(part => part.toLowerCase()) // the key itself may be "+"
    const key = nameOf(parts.pop()!)
    const has = (...modifiers: string[]) => modifiers.some(modifier => parts.includes(modifier))
    const either = has('cmdorctrl', 'commandorcontrol')
    return (
      pressed.has(key) &&
      event.ctrlKey === (has('ctrl', 'control') || (either && !isMac)) &&
      event.metaKey === (has('cmd', 'command', 'meta', 'super') || (either && isMac)) &&
      event.altKey === has('alt', 'option') &&
      (event.shiftKey === has('shift') || (!has('shift') && !/^[a-z0-9]$/.test(key) && event.key === key))
    )
  }
  for (const item of menu) {
    if (item.enabled === false) continue
    const found = item.submenu?.length ? findMenuItem(item.submenu, event, isMac) : undefined
    if (found) return found
    if (item.action && item.accelerator && matches(item.accelerator)) return item
  }
  return undefined
}
