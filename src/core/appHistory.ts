import { createPath, type Location, type Navigator, parsePath, type To } from 'react-router'
import { ExternalStore } from './externalStore.ts'
import { isFinal } from './routes.ts'

/**
 * The window's route, which begins at the start-up screen. Workflows and views navigate with it. A final screen stays,
 * even if something else was about to navigate.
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
  /** Navigates without leaving a way back to the current screen. */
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
