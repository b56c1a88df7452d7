import { createPath, type Location, type Navigator, parsePath, type To } from 'react-router'
import { ExternalStore } from './externalStore.ts'
import { isFinal } from './routes.ts'

/**
 * Where the window is. Workflows and views lead elsewhere with it; it begins at the start-up screen. A final screen
 * stays, whatever was on its way to another.
 */
class AppHistory extends ExternalStore<Location> implements Navigator {
  private entries = [locate('/startup')]
  private at = 0

  getSnapshot = (): Location => this.entries[this.at]!

  push = (to: To, state?: unknown): void => {
    if (this.isOver) return
    this.entries = [...this.entries.slice(0, this.at + 1), locate(to, state)]
    this.at++
    this.notifySubscribers()
  }
  /** A place for which there is no way back. */
  replace = (to: To, state?: unknown): void => {
    if (this.isOver) return
    this.entries = this.entries.with(this.at, locate(to, state))
    this.notifySubscribers()
  }
  go = (steps: number): void => {
    if (this.isOver) return
    this.at = Math.min(Math.max(this.at + steps, 0), this.entries.length - 1)
    this.notifySubscribers()
  }
  get canGoBack(): boolean {
    return this.at > 0
  }
  private get isOver(): boolean {
    return isFinal(this.getSnapshot())
  }
  createHref = (to: To): string => (typeof to === 'string' ? to : createPath(to))
}

export const appHistory = new AppHistory()

function locate(to: To, state?: unknown): Location {
  const { pathname = '/', search = '', hash = '' } = typeof to === 'string' ? parsePath(to) : to
  return { pathname, search, hash, state, key: crypto.randomUUID() }
}
