import { useSyncExternalStore } from 'react'
import { networkStatus } from './networkStatus.ts'

/** Whether the cloud cannot be reached. */
export const useIsOffline = (): boolean => useSyncExternalStore(networkStatus.subscribe, networkStatus.getSnapshot)
