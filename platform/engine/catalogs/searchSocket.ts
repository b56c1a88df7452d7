import type { WebSocket } from 'ws'
import type { Catalogs } from './catalogs.ts'

/** Searches a drive for catalogs and reports each one when it is found. Closing the socket ends the search. */
export function answerSearch(catalogs: Catalogs, socket: WebSocket): void {
  const stop = new AbortController()
  const send = (message: unknown) => socket.send(JSON.stringify(message))
  socket.once('close', () => stop.abort())
  socket.once('message', async data => {
    try {
      const { drive_to_scan: drive } = JSON.parse(String(data))
      if (typeof drive !== 'string' || !drive) throw new Error('"drive_to_scan" must be a path')
      send('ScanStarted')
      for await (const path of catalogs.search(drive, stop.signal)) send({ Discovered: { path } })
      if (!stop.signal.aborted) send('Complete')
    } catch (error) {
      console.warn('The search for catalogs stopped:', error)
      socket.close() // closing too early tells the page about the failure
    }
  })
}
