import type { PageLink } from './types.ts'

/** The page's private origin. It has no server: the main process answers every request itself. */
export const ORIGIN = 'http://tessary.localhost'
/** Requests to this address are synchronous, so the page waits for the answer. */
export const ASK_PATH = '/~ask'

type Pack = typeof import('./wire.ts').pack
type Unpack = typeof import('./wire.ts').unpack

/**
 * Creates the page's link to the main process, before any of the page's own code runs. The function is sent as text, so
 * it may use nothing but its arguments. Frames and foreign pages get no link.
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
          reportError(error) // the other listeners still receive the message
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

  /** Asks the main process before the window closes, but not before a reload. */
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

  /** Blocks the browser's own shortcuts (new tab, print, reload…) after the page has handled the key. */
  function keepKeys() {
    /**
     * On a Mac, the browser uses these shortcuts to hide, minimise and enlarge its window. Nothing else can do that.
     */
    const isForWindow = ({ metaKey, ctrlKey, shiftKey, keyCode }: KeyboardEvent) =>
      navigator.platform.startsWith('Mac') &&
      metaKey &&
      !shiftKey &&
      (ctrlKey ? 'F' : 'HM').includes(String.fromCharCode(keyCode)) // with Alt, the key would produce another letter
    const guard = (event: KeyboardEvent) => {
      if (isForWindow(event)) return
      const key = (event.key ?? '').toLowerCase()
      const mod = event.ctrlKey || event.metaKey
      const edits = event.shiftKey ? 'VZ' : 'ACVXYZ'
      const letter = String.fromCharCode(event.keyCode) // "C" even if the key types a Russian letter
      const moves = /^(arrow|home|end|backspace|delete|insert|control|shift|meta)/
      if (
        /^f\d+$/.test(key) ||
        (event.altKey && /^(arrow|home)/.test(key)) ||
        (event.shiftKey && (key === 'escape' || (mod && key === 'delete'))) ||
        (mod && !edits.includes(letter) && !moves.test(key))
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
        // This must be the last listener of the event. If it were added earlier, it would run before the page's own.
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

  /** Passes a drop to the page once the main process knows the paths of the dropped files. */
  function nameDroppedFiles() {
    let dropped: File[] = []
    Object.defineProperty(page, '__dropped', { value: () => dropped })
    page.addEventListener('dragover', event => {
      if (event.defaultPrevented || !event.dataTransfer) return
      event.preventDefault() // if nothing accepts the file, the browser would open it in place of the application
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
   * Drags files to other programs. While the main process does it, nothing in the page reacts to the pointer and keys.
   * If it cannot, the browser does it and needs `File` objects, which are created while the button is held. Then the
   * button has to be pressed again, because each press starts only one drag, and none while the pointer is outside the
   * window.
   */
  function carryFilesOut() {
    const look = new CSSStyleSheet()
    document.adoptedStyleSheets.push(look)
    const input = Object.assign(document.createElement('input'), { type: 'file', multiple: true })
    /** The position where the drag began, while the button is held. */
    let place: { x: number; y: number } | undefined
    /** Increases with each drag, so that none gets the files of the previous one. */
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
      setTimeout(show, 0, '') // after the click event, which must not count
    }
    /** Adds the files from the input, and returns whether more are needed. */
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
      event.stopImmediatePropagation() // the page already knows of this drag
      event.dataTransfer!.effectAllowed = 'copy' // otherwise, file managers could move the files out of their folder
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
        if (event.key === 'Escape') show('default') // the drag has ended, but the button is still held
      })
  }
}
