import type { PageLink } from './types.ts'

/** The private origin of the page. No server stands behind it: the main process answers every request itself. */
export const ORIGIN = 'http://tessary.localhost'
/** Requests to this address are questions that the page waits for. */
export const ASK_PATH = '/~ask'

type Pack = typeof import('./wire.ts').pack
type Unpack = typeof import('./wire.ts').unpack

/**
 * Runs in the page before any of its own code, and makes the link to the main process. It travels as text: it may use
 * nothing from outside itself but its arguments. Frames and foreign pages get no link.
 */
export function installLink(origin: string, askPath: string, pack: Pack, unpack: Unpack): PageLink | null {
  const page = globalThis as unknown as Window & { __send?: (text: string) => void }
  const raw = page.__send!
  delete page.__send
  if (window !== window.top || location.origin !== origin) return null

  type Listener = (event: object, ...args: unknown[]) => void
  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: unknown) => void }>()
  const listeners = new Map<string, Set<Listener>>()
  const paths = new WeakMap<File, string>()
  let keyListener: ((event: KeyboardEvent) => void) | undefined
  let lastId = 0

  const receive = (text: string) => {
    const [id, ...rest] = unpack(text) as [number, ...unknown[]]
    if (id === 0) {
      const [channel, ...args] = rest as [string, ...unknown[]]
      for (const listener of [...(listeners.get(channel) ?? [])]) {
        try {
          listener({}, ...args)
        } catch (error) {
          reportError(error) // the others hear of the message all the same
        }
      }
      return
    }
    const call = waiting.get(id)
    waiting.delete(id)
    if (rest[0] === 'error') call?.reject(rest[1])
    else call?.resolve(rest[1])
  }
  Object.defineProperty(page, '__receive', { value: receive })

  const link: PageLink = {
    send: (channel, ...args) => raw(pack([0, channel, args])),
    invoke: (channel, ...args) =>
      new Promise((resolve, reject) => {
        waiting.set(++lastId, { resolve, reject })
        raw(pack([lastId, channel, args]))
      }),
    ask: (channel, ...args) => {
      const request = new XMLHttpRequest()
      request.open('POST', origin + askPath, false)
      request.send(pack([channel, args]))
      const [kind, value] = unpack(request.responseText) as [string, unknown]
      if (kind === 'error') throw value
      return value
    },
    on: (channel, listener) => {
      listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener))
    },
    off: (channel, listener) => {
      listeners.get(channel)?.delete(listener)
    },
    pathOf: file => paths.get(file) ?? '',
    onUnusedKey: listener => {
      keyListener = listener
    },
  }

  page.addEventListener('focus', () => link.send('runtime/focus', true))
  page.addEventListener('blur', () => link.send('runtime/focus', false))
  holdClose()
  keepKeys()
  openLinksOutside()
  nameDroppedFiles()
  carryFilesOut()
  return link

  /** Closing the window asks the main process first; a reload does not. */
  function holdClose() {
    let leaving = false
    ;(page as unknown as { navigation: EventTarget }).navigation.addEventListener('navigate', event => {
      if ((event as unknown as { destination: { sameDocument: boolean } }).destination.sameDocument) return
      leaving = true
      setTimeout(() => {
        leaving = false
      }, 1000)
    })
    page.addEventListener('beforeunload', event => {
      if (!leaving) event.preventDefault()
    })
  }

  /** The browser's own shortcuts (new tab, print, reload…) do nothing, after the page has had its turn at the key. */
  function keepKeys() {
    /** With these the browser hides and minimises its window on a Mac, and fills the screen: nobody else may. */
    const isForWindow = ({ metaKey, ctrlKey, shiftKey, keyCode }: KeyboardEvent) =>
      navigator.platform.startsWith('Mac') &&
      metaKey &&
      !shiftKey &&
      (ctrlKey ? 'F' : 'HM').includes(String.fromCharCode(keyCode)) // with Alt, the key would be another letter
    const guard = (event: KeyboardEvent) => {
      if (isForWindow(event)) return
      const key = (event.key ?? '').toLowerCase()
      const mod = event.ctrlKey || event.metaKey
      const edits = event.shiftKey ? 'vz' : 'acvxyz'
      const moves = /^(arrow|home|end|backspace|delete|insert|control|shift|meta)/
      if (
        /^f\d+$/.test(key) ||
        (event.altKey && /^(arrow|home)/.test(key)) ||
        (event.shiftKey && (key === 'escape' || (mod && key === 'delete'))) ||
        (mod && !edits.includes(key) && !moves.test(key))
      )
        event.preventDefault()
    }
    const finish = (event: KeyboardEvent) => {
      if (!event.defaultPrevented && !event.isComposing) keyListener?.(event)
      guard(event)
    }
    page.addEventListener(
      'keydown',
      event => {
        // The last listener of the event: one added earlier would run before those of the page.
        page.removeEventListener('keydown', finish)
        page.addEventListener('keydown', finish, { once: true })
        const stop = event.stopPropagation
        event.stopPropagation = () => {
          guard(event)
          stop.call(event)
        }
      },
      { capture: true },
    )
    page.addEventListener('wheel', event => event.ctrlKey && event.preventDefault(), { passive: false })
    page.addEventListener('contextmenu', event => event.preventDefault())
  }

  function openLinksOutside() {
    page.open = address => {
      link.send('runtime/open-external', new URL(String(address), location.href).href)
      return null
    }
    page.addEventListener('click', event => {
      const anchor = (event.target as Element).closest?.('a[href]') as HTMLAnchorElement | null
      if (!anchor || event.defaultPrevented) return
      const elsewhere = anchor.target && !['_self', '_top', '_parent'].includes(anchor.target)
      const foreign = anchor.origin !== origin && !anchor.hasAttribute('download')
      if (!elsewhere && !foreign && !event.ctrlKey && !event.metaKey && !event.shiftKey) return
      event.preventDefault()
      page.open(anchor.href)
    })
  }

  /** The page hears of a drop once the main process has told where the dropped files lie. */
  function nameDroppedFiles() {
    let dropped: File[] = []
    Object.defineProperty(page, '__dropped', { value: () => dropped })
    page.addEventListener('dragover', event => {
      if (event.defaultPrevented || !event.dataTransfer) return
      event.preventDefault() // where nothing takes the file, the browser would show it in place of the application
      event.dataTransfer.dropEffect = 'none'
    })
    page.addEventListener(
      'drop',
      event => {
        const files = [...(event.dataTransfer?.files ?? [])]
        if (!event.isTrusted || !files.length) return
        event.preventDefault()
        event.stopImmediatePropagation()
        const { target, clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey } = event
        const place = { clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey }
        const dataTransfer = new DataTransfer()
        for (const file of files) dataTransfer.items.add(file)
        const copies = [...dataTransfer.files]
        dropped = files
        void link
          .invoke('runtime/dropped-paths')
          .then(
            found => found,
            () => [],
          )
          .then(found => {
            for (const [at, path] of (found as string[]).entries()) {
              paths.set(files[at]!, path)
              if (copies[at]) paths.set(copies[at], path)
            }
            target!.dispatchEvent(
              new DragEvent('drop', { ...place, dataTransfer, bubbles: true, cancelable: true, composed: true }),
            )
          })
      },
      { capture: true },
    )
  }

  /**
   * While the main process drags files to other programs, nothing in the page answers to pointer and keys. Where it cannot,
   * the browser drags them, and wants them as `File`: they are made while the button is held. Then that is pressed once
   * more, since each press begins one drag, and none with the pointer outside the window.
   */
  function carryFilesOut() {
    const look = new CSSStyleSheet()
    document.adoptedStyleSheets.push(look)
    const input = Object.assign(document.createElement('input'), { type: 'file', multiple: true })
    /** Where the drag began, while the button is held. */
    let place: { x: number; y: number } | undefined
    /** Grows with each drag: none takes the files of the former one. */
    let turn = 0
    let files: File[] = []
    let areReady = false
    let isPressedAgain = false

    const show = (cursor: string) => {
      const rules = `:root { cursor: ${cursor} !important } :root * { pointer-events: none !important }`
      look.replaceSync(cursor && place ? rules : '')
    }
    const end = () => {
      if (!place) return
      place = undefined
      files = []
      areReady = isPressedAgain = false
      setTimeout(show, 0, '') // after the click, which is none
    }
    /** Takes those in the input, and answers whether more are wanted. */
    const take = (its: number, isLast: boolean) => {
      if (!place || its !== turn) return false
      files.push(...input.files!)
      areReady = isLast
      if (!isLast) show('progress')
      return true
    }
    Object.defineProperty(page, '__drag', { value: { show, input, take, turn: () => turn } })

    const listen = <Name extends keyof WindowEventMap>(name: Name, listener: (event: WindowEventMap[Name]) => void) =>
      page.addEventListener(name, listener, { capture: true })
    listen('dragstart', event => {
      if (!isPressedAgain) {
        place = { x: event.clientX, y: event.clientY }
        files = []
        turn++
        return
      }
      event.stopImmediatePropagation() // the page has heard of this drag
      event.dataTransfer!.effectAllowed = 'copy' // left to choose, file managers would take them out of their folder
      for (const file of files) event.dataTransfer!.items.add(file)
      end()
    })
    listen('mousemove', ({ clientX, clientY, buttons }) => {
      if (place && !buttons) end()
      const isInside = clientX > 0 && clientX < innerWidth && clientY > 0 && clientY < innerHeight
      if (!areReady || !isInside) return
      areReady = false
      isPressedAgain = true
      show('')
      link.send('runtime/press-again', place)
    })
    for (const name of ['pointerdown', 'mousedown'] as const)
      listen(name, event => (isPressedAgain ? event.stopImmediatePropagation() : end()))
    listen('pointerup', end)
    for (const name of ['keydown', 'keyup'] as const)
      listen(name, event => {
        if (!look.cssRules.length) return
        event.preventDefault()
        event.stopImmediatePropagation()
        if (event.key === 'Escape') show('default') // the drag has ended, but the button is held
      })
  }
}
