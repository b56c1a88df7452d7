import { createContext, useContext } from 'react'

const PortalHostContext = createContext<HTMLElement | null>(null)

/** Mounts the layers that open from a dialog inside it, so that the keyboard and screen readers reach them. */
export const PortalHostProvider = PortalHostContext.Provider

/** Returns the element in which floating layers are mounted. */
export function usePortalHost(): HTMLElement | null {
  return useContext(PortalHostContext) ?? document.getElementById('portal-host')
}
