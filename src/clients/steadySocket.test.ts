/*
 * Checks with simulated time when SteadySocket gives up a connection and opens another. A fake
 * connection of a chosen speed delays each text behind those sent before it, and the number of
 * connections made shows whether the socket has reconnected.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { connect } from './connection.ts'
import { SteadySocket } from './steadySocket.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Opens a connection that carries this many characters a second and answers each ping. */
function open(charactersPerSecond: number) {
  let arrivesAt = 0
  let connections = 0
  const connectSlowly: typeof connect = (_, { opened, received }) => {
    connections++
    let isOpen = true
    queueMicrotask(opened)
    return {
      get isOpen() {
        return isOpen
      },
      send(text: string) {
        // A text starts to travel when the one before it has arrived. At 30,000 characters a
        // second, 300,000 take 10 seconds, and a ping sent meanwhile is answered after that.
        arrivesAt = Math.max(arrivesAt, Date.now()) + (text.length / charactersPerSecond) * 1000
        setTimeout(() => isOpen && text === 'ping' && received('pong'), arrivesAt - Date.now())
      },
      close: () => {
        isOpen = false
      },
    }
  }
  const ping = { every: 1500, answerWithin: 2000 }
  const socket = new SteadySocket({ address: () => '', connect: connectSlowly, reopenAfter: 1000, received() {}, ping })
  socket.open()
  return { socket, connections: () => connections }
}

test('silence counts as the end of a connection, a large message on a slow one does not', async () => {
  const slow = open(30_000)
  await vi.advanceTimersByTimeAsync(2000)
  slow.socket.send('x'.repeat(300_000))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(slow.connections()).toBe(1)

  // The ping at 1500 ms gets no answer by 3500, and the second connection follows 1000 ms later,
  // at 4500.
  const silent = open(0.001)
  await vi.advanceTimersByTimeAsync(6000)
  expect(silent.connections()).toBe(2)
})
