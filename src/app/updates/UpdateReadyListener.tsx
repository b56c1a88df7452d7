import { useTessaryUpdateReadyListener } from './useTessaryUpdateReadyListener.ts'

/** Must be used only once. */
export function UpdateReadyListener() {
  useTessaryUpdateReadyListener()
  return null
}
