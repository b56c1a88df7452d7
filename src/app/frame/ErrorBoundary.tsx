/*
 * Catches what the views below it throw while rendering, reports it and renders the fallback
 * instead. Nothing here resets the failure, so the fallback stays until the boundary is mounted
 * anew.
 */
import { Component, type ReactNode } from 'react'
import { reportError } from '../../core/log.ts'

interface ErrorBoundaryProps {
  fallback: (error: unknown) => ReactNode
  children: ReactNode
}

/** Shows a fallback when a view below it has thrown an error. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failure?: { error: unknown } }> {
  /**
   * The error is wrapped in an object so that even a thrown `null` or `undefined` counts as a
   * failure in `render`.
   */
  state: { failure?: { error: unknown } } = {}
  static getDerivedStateFromError = (error: unknown) => ({ failure: { error } })

  componentDidCatch(error: unknown): void {
    reportError(error)
  }
  render(): ReactNode {
    const { failure } = this.state
    return failure ? this.props.fallback(failure.error) : this.props.children
  }
}
