import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'

/** The system's own theme, in words. */
export function SystemThemeLabel({ dark, light }: { dark: ReactNode; light: ReactNode }) {
  return useSelector((state: RootState) => state.systemTheme) === 'dark' ? dark : light
}
