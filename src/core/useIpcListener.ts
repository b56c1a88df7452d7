import { useEffect, useEffectEvent } from 'react'
import type { MainToPage } from '../shell/channels.ts'

/** Listens to a message of the main process while the calling view is mounted. */
export function useIpcListener<Channel extends keyof MainToPage>(
  channel: Channel,
  listener: (...args: MainToPage[Channel]) => void,
): void {
  const handle = useEffectEvent(listener)
  useEffect(() => {
    const key = crypto.randomUUID()
    const listen = (_: object, ...args: MainToPage[Channel]) => handle(...args)
    tessaryApi.messages.on(channel, listen, key)
    return () => tessaryApi.messages.removeListener(channel, listen, key)
  }, [channel])
}
