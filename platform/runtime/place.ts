import type { Protocol } from 'devtools-protocol/types/protocol.js'
import { usesGraphicsCard } from './browser.ts'
import type { Pipe } from './pipe.ts'
import { readScreenProfile } from './screenProfile.ts'
import type { Bounds, Display, WindowOptions, WindowPlace, WindowState } from './types.ts'

const RESIZE_ENDS_AFTER = 300
/**
 * On Linux, the title bar is above the area that the browser considers its window. At the edge of the screen, nobody
 * could reach it.
 */
const TITLE_BAR = process.platform === 'linux' ? 36 : 0

interface PlaceOptions extends Pick<WindowOptions, 'bounds' | 'minimum'> {
  windowId: number
  headless: boolean
  /** Sends a command to the window's page. */
  send: Pipe['send']
  onChange(bounds: Bounds): void
}

/** Reads and changes the window's position, size and state, and lists the screens. */
export class BrowserWindowPlace implements WindowPlace {
  #options: PlaceOptions
  #last: Bounds
  #watch: NodeJS.Timeout
  #growing: NodeJS.Timeout | undefined

  constructor(options: PlaceOptions) {
    this.#options = options
    this.#last = options.bounds
    this.#watch = setInterval(() => this.look(), 1000).unref() // the browser sends no event when the window moves
  }

  async bounds(): Promise<Bounds> {
    const { left = 0, top = 0, width = 0, height = 0 } = await this.#read()
    return { x: left, y: top, width, height }
  }

  setBounds({ x, y, width, height }: Bounds): Promise<void> {
    return this.#write({ left: x, top: y, width, height })
  }

  async state(): Promise<WindowState> {
    return (await this.#read()).windowState ?? 'normal'
  }

  async setState(state: WindowState): Promise<void> {
    const now = await this.state()
    if (now === state) return
    // the only way to leave full screen or the minimised state
    if (now !== 'normal') await this.#write({ windowState: 'normal' })
    if (state !== 'normal') await this.#write({ windowState: state })
  }

  async displays(): Promise<Display[]> {
    const { screenInfos } = await this.#options.send('Emulation.getScreenInfos').catch(() => this.#currentScreen())
    return screenInfos.map(screen => ({
      bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
      workArea: {
        ...{ x: screen.availLeft, width: screen.availWidth },
        ...{ y: screen.availTop + TITLE_BAR, height: screen.availHeight - TITLE_BAR },
      },
      primary: screen.isPrimary,
    }))
  }

  async screenProfile(): Promise<Buffer | undefined> {
    if (process.platform !== 'linux' || this.#options.headless || usesGraphicsCard) return undefined
    const [{ x, y, width, height }, displays] = await Promise.all([this.bounds(), this.displays()])
    const [across, down] = [x + width / 2, y + height / 2]
    const screens = displays.toSorted((one, other) => Number(other.primary) - Number(one.primary))
    const isShownBy = ({ bounds }: Display) =>
      across >= bounds.x && across < bounds.x + bounds.width && down >= bounds.y && down < bounds.y + bounds.height
    return await readScreenProfile(Math.max(0, screens.findIndex(isShownBy)))
  }

  /** Reports if the window was moved or resized since the last check. */
  look(): void {
    this.bounds()
      .then(bounds => {
        if ((['x', 'y', 'width', 'height'] as const).every(side => bounds[side] === this.#last[side])) return
        this.#last = bounds
        this.#options.onChange(bounds)
        clearTimeout(this.#growing)
        this.#growing = setTimeout(() => this.#keepMinimum().catch(() => {}), RESIZE_ENDS_AFTER).unref()
      })
      .catch(() => {})
  }

  end(): void {
    clearInterval(this.#watch)
  }

  /** Enlarges a window that was made too small, because the browser has no minimum size for windows. */
  async #keepMinimum(): Promise<void> {
    const { minimum } = this.#options
    const { width, height, ...place } = await this.bounds()
    if ((width >= minimum.width && height >= minimum.height) || (await this.state()) !== 'normal') return
    const size = { width: Math.max(width, minimum.width), height: Math.max(height, minimum.height) }
    await this.setBounds({ ...place, ...size })
  }

  /** Describes only the window's current screen, for browsers that do not list all of them. */
  async #currentScreen(): Promise<{ screenInfos: Omit<Protocol.Emulation.ScreenInfo, 'id'>[] }> {
    const names = ['width', 'height', 'availLeft', 'availTop', 'availWidth', 'availHeight']
    // a page can learn no more about the position of a second screen
    const place = 'left: screen.availLeft, top: screen.availTop'
    const expression = `({ isPrimary: true, ${place}, ${names.map(name => `${name}: screen.${name}`)} })`
    const { result } = await this.#options.send('Runtime.evaluate', { expression, returnByValue: true })
    return { screenInfos: [result.value] }
  }

  async #read(): Promise<Protocol.Browser.Bounds> {
    const { windowId, send } = this.#options
    return (await send('Browser.getWindowBounds', { windowId })).bounds
  }

  async #write(bounds: Protocol.Browser.Bounds): Promise<void> {
    const { windowId, send } = this.#options
    await send('Browser.setWindowBounds', { windowId, bounds })
  }
}
