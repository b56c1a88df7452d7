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
    const guard = (event: KeyboardEvent) => {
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
   * Files that a drag takes to other programs: whatever can be dragged asks the main process for its own. The browser takes
   * half a millisecond for each, and the page stands still meanwhile: so they come in portions, while nothing else is to
   * do, and are kept for the next drag. A drag that begins earlier waits for the last of them, and goes on when the pointer
   * moves over the window: the browser begins none with the pointer outside. Files are copied: left to choose, file managers
   * would take them out of their folder. An element with `data-carries-files` hears when they are there (`files-ready`),
   * and has them to itself for as long as it is shown.
   */
  function carryFilesOut() {
    const KEPT = 20_000
    const made = new Map<string, File>()
    let wanted: string[] = []
    const input = Object.assign(document.createElement('input'), { type: 'file', multiple: true })
    /** Grows with each list of files to be made. */
    let turn = 0
    let areAwaited = false
    /** Where the pointer was pressed for a drag that waits. */
    let waiting: { x: number; y: number } | undefined
    const wait = (place: typeof waiting) => {
      waiting = place
      document.documentElement.style.cursor = place ? 'progress' : ''
    }
    /** The same for one that the browser was asked for, until it has begun. */
    let asked: typeof waiting
    let isPressedAgain = false
    const carrier = () => document.querySelector('[data-carries-files]')
    const files = () => wanted.flatMap(path => made.get(path) ?? [])

    /** Answers which of them are still to be made: for the next drag, or for one that may come. */
    const expect = (paths: string[], isAhead: boolean) => {
      if (isAhead && areAwaited) return { turn, missing: [] }
      if (made.size > KEPT) made.clear()
      const missing = paths.filter(path => !made.has(path))
      turn++
      if (isAhead) return { turn, missing }
      wanted = paths
      areAwaited = true
      if (!missing.length) finish()
      return { turn, missing }
    }
    /** Takes those in the input, and answers whether more of that turn are wanted, once there is time for them. */
    const take = async (paths: string[], its: number, isLast: boolean) => {
      const found = [...input.files!]
      for (const path of paths) if (path.endsWith(found[0]?.name ?? '/')) made.set(path, found.shift()!) // not all names are readable
      if (its !== turn) return false
      if (isLast) finish()
      else if (!waiting) await new Promise(idle => requestIdleCallback(idle, { timeout: 100 }))
      return its === turn
    }
    const finish = () => {
      areAwaited = false
      document.dispatchEvent(new CustomEvent('files-ready', { detail: files().length }))
    }
    Object.defineProperty(page, '__carried', {
      value: { input, expect, take, count: () => (areAwaited ? 0 : files().length) },
    })

    const listen = <Name extends keyof WindowEventMap>(name: Name, listener: (event: WindowEventMap[Name]) => void) =>
      page.addEventListener(name, listener, { capture: true })
    listen('pointerdown', event => {
      if (isPressedAgain) return event.stopImmediatePropagation()
      wait(undefined)
      if (carrier()) return
      wanted = []
      areAwaited = !!(event.target as Element).closest?.('[draggable="true"]')
    })
    listen('mousedown', event => {
      if (isPressedAgain) event.stopImmediatePropagation()
      isPressedAgain = false
    })
    listen('pointerup', () => {
      wait(undefined)
      if (!carrier()) areAwaited = false
    })
    listen('mousemove', ({ clientX, clientY }) => {
      const isInside = clientX > 0 && clientX < innerWidth && clientY > 0 && clientY < innerHeight
      if (!waiting || areAwaited || !isInside) return
      isPressedAgain = wanted.length > 0
      if (isPressedAgain) link.send('runtime/press-again', waiting)
      wait(undefined)
    })
    listen('dragstart', event => {
      if (!event.dataTransfer || carrier()?.contains(event.target as Node) === false) return
      const place = { x: event.clientX, y: event.clientY }
      if (areAwaited) {
        wait(place)
        event.preventDefault()
        event.stopImmediatePropagation()
      } else if (wanted.length) {
        asked = place
        event.dataTransfer.effectAllowed = 'copy'
        for (const file of files()) event.dataTransfer.items.add(file)
      }
    })
    listen('dragenter', () => {
      asked = undefined
    })
    listen('dragend', () => {
      wait(asked) // the pointer had left the window already
      asked = undefined
    })
  }
}
