import { createContext, useContext } from 'react'

const PortalHostContext = createContext<HTMLElement | null>(null)

/** A dialog holds the layers that open from it, so that the keyboard and screen readers reach them. */
export const PortalHostProvider = PortalHostContext.Provider

/** Where floating layers are mounted. */
export function usePortalHost(): HTMLElement | null {
  return useContext(PortalHostContext) ?? document.getElementById('portal-host')
}
