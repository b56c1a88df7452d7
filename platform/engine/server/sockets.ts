import type { IncomingMessage, Server } from 'node:http'
import { type WebSocket, WebSocketServer } from 'ws'
import { answerSearch } from '../catalogs/searchSocket.ts'
import type { Engine } from '../engine.ts'
import { answerClustering } from '../training/clusterSocket.ts'
import { readAuthorizedPath } from './guard.ts'

/** Handlers for sockets, keyed by address. */
const socketsOf = (engine: Engine): Record<string, (socket: WebSocket) => void> => ({
  '/analytics_ws': socket => engine.analytics.listen(socket),
  '/edit/lrcat_scan_drive_ws': socket => answerSearch(engine.catalogs, socket),
  '/edit/submit_cluster': socket => answerClustering(engine, socket),
})

export function acceptSockets(server: Server, engine: Engine, secret: string): void {
  const sockets = socketsOf(engine)
  const accepting = new WebSocketServer({ noServer: true })
  server.on('upgrade', (request: IncomingMessage, connection, head) => {
    connection.on('error', () => {}) // the other side has hung up
    const asked = readAuthorizedPath(request, secret)
    const open = asked && sockets[asked.split('?')[0]!]
    const refusal = asked === undefined ? '403 Forbidden' : '501 Not Implemented'
    if (!open) return void connection.end(`HTTP/1.1 ${refusal}\r\nConnection: close\r\nContent-Length: 0\r\n\r\n`)
    accepting.handleUpgrade(request, connection, head, socket => {
      socket.on('error', error => console.warn('A socket failed:', error))
      open(socket)
    })
  })
}
