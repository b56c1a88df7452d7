/*
 * Subscribes to the stored system scheme, not the photographer's own theme choice, and renders the
 * matching node.
 */
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'

/** Names the system's own theme. */
export function SystemThemeLabel({ dark, light }: { dark: ReactNode; light: ReactNode }) {
  return useSelector((state: RootState) => state.systemTheme) === 'dark' ? dark : light
}
