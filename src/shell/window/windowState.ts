import type { AppWindow, Bounds, Display } from '../../../platform/runtime/types.ts'
import { readSetting, writeSetting } from '../settings.ts'
import { log } from '../support/log.ts'

export const MINIMUM_SIZE = { width: 1000, height: 600 }
const SAVE_DELAY = 1000

/** Opens the window where the photographer left it. */
export class WindowStateManager {
  windowState: Bounds
  #saving: NodeJS.Timeout | undefined

  constructor(displays: Display[]) {
    const savedState = readSetting('windowState.main')
    const usable = savedState && this.validateState(savedState) && this.isWindowVisible(savedState, displays)
    if (savedState && !usable)
      log.warn('WindowStateManager: Saved window state is invalid or off-screen, using default', {
        savedState,
        displays: displays.map(({ bounds }) => bounds),
      })
    const primary = displays.find(display => display.primary) ?? displays[0]
    this.windowState = usable ? savedState : getDefaultWindowState(primary?.workArea ?? { x: 0, y: 0, ...MINIMUM_SIZE })
  }

  track(window: AppWindow): void {
    window.on('bounds-changed', bounds => {
      clearTimeout(this.#saving)
      this.#saving = setTimeout(() => void this.saveState(bounds), SAVE_DELAY)
    })
    window.on('closed', () => clearTimeout(this.#saving))
  }

  getWindowState(): Bounds {
    return this.windowState
  }

  /** Saves the bounds from the event. Asking for them now could return those of a window that is being minimised. */
  async saveState({ x, y, height, width }: Bounds): Promise<void> {
    this.windowState = { x, y, height, width }
    try {
      await writeSetting('windowState.main', this.windowState)
    } catch (error) {
      log.warn('The place of the window could not be saved', error)
    }
  }

  validateState(state: Bounds): boolean {
    const numbers = [state.x, state.y, state.width, state.height].every(Number.isFinite)
    return numbers && state.width > 0 && state.height > 0
  }

  isWindowVisible({ x, y, width, height }: Bounds, displays: Display[]): boolean {
    return displays.some(
      ({ bounds }) =>
        x < bounds.x + bounds.width && x + width > bounds.x && y < bounds.y + bounds.height && y + height > bounds.y,
    )
  }
}

export function getDefaultWindowState(workArea: Bounds): Bounds {
  const width = Math.max(Math.min(1800, workArea.width), MINIMUM_SIZE.width)
  const height = Math.max(Math.min(1000, workArea.height), MINIMUM_SIZE.height)
  const centre = (start: number, space: number, size: number) => start + Math.max(0, Math.floor((space - size) / 2))
  return { x: centre(workArea.x, workArea.width, width), y: centre(workArea.y, workArea.height, height), width, height }
}
