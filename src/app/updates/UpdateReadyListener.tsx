import { useTessaryUpdateReadyListener } from './useTessaryUpdateReadyListener.ts'

/** Stands once in the page. */
export function UpdateReadyListener() {
  useTessaryUpdateReadyListener()
  return null
}
