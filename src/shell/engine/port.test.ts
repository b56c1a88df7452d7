import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { connect, createServer } from 'node:net'
import { expect, test, vi } from 'vitest'
import { findFreePort } from '../../../test/freePort.ts'
import { findListeners, readNetstat, readSocketTable, settlePort } from './port.ts'

test.each([
  ['', {}],
  [' where nothing can hold it', { BoundSocket: undefined }],
])('a port that another program has or has just chosen is left to it%s', async (_, lacking) => {
  vi.resetModules()
  vi.doMock('../../../platform/ports.ts', async original => ({ ...(await original<object>()), ...lacking }))
  const { settlePort } = await import('./port.ts')
  const wanted = await findFreePort()
  expect((await settlePort(wanted)).port).toBe(wanted)
  expect((await settlePort(wanted)).port, 'for two starts at the same moment').not.toBe(wanted)
  const taken = await findFreePort()
  const other = createServer().listen(taken, '127.0.0.1')
  await once(other, 'listening')
  expect((await settlePort(taken)).port).not.toBe(taken)
  other.close()
})

test.skipIf(process.platform === 'win32')('no other program gets the port between two engines', async () => {
  const { port, socket } = await settlePort(await findFreePort())
  const engine = `require('node:http').createServer((_, answer) => answer.end('engine')).listen({ fd: 3 })`
  for (const _ of ['first', 'second']) {
    await expect(once(createServer().listen(port, '127.0.0.1'), 'listening')).rejects.toThrow('EADDRINUSE')
    const answer = fetch(`http://127.0.0.1:${port}`).then(response => response.text()) // no engine is listening yet
    const running = spawn(process.execPath, ['-e', engine], { stdio: ['ignore', 'ignore', 'inherit', socket] })
    expect(await answer).toBe('engine')
    running.kill('SIGKILL')
    await once(running, 'exit')
  }
})

test('finds the processes on the port in the output of netstat, each once', () => {
  const output = [
    'Active Connections',
    '',
    '  Proto  Local Address          Foreign Address        State           PID',
    '  TCP    127.0.0.1:33003        0.0.0.0:0              LISTENING       4711',
    '  TCP    127.0.0.1:33003        127.0.0.1:50112        ESTABLISHED     4711',
    '  TCP    127.0.0.1:33003        127.0.0.1:50113        TIME_WAIT       0',
    '  TCP    127.0.0.1:50112        127.0.0.1:33003        ESTABLISHED     99',
    '  TCP    [::]:133003            [::]:0                 LISTENING       12',
    '  UDP    0.0.0.0:33003          *:*                                    13',
  ].join('\r\n')
  expect(readNetstat(output, 33003)).toEqual([4711])
})

test("finds the listening sockets of the port in the system's table", () => {
  const rows = [
    '  sl  local_address rem_address   st tx_queue rx_queue tr tm->when retrnsmt   uid  timeout inode',
    '   0: 0100007F:80EB 00000000:0000 0A 00000000:00000000 00:00000000 00000000  1000        0 112233 1',
    '   1: 0100007F:80EB 0100007F:C3F0 01 00000000:00000000 00:00000000 00000000  1000        0 445566 1',
  ]
  expect(readSocketTable(rows.join('\n'), 33003)).toEqual(['socket:[112233]'])
})

test.runIf(process.platform === 'linux')(
  'finds the process that listens on a port, not those connected to it',
  async () => {
    const port = await findFreePort()
    const script = `require('net').createServer(() => {}).listen(${port}, '127.0.0.1', () => console.log('listening'))`
    const listener = spawn(process.execPath, ['-e', script])
    await once(listener.stdout, 'data')
    const client = connect(port, '127.0.0.1')
    await once(client, 'connect')
    expect(await findListeners(port)).toEqual([listener.pid])
    client.destroy()
    listener.kill('SIGKILL')
  },
)
