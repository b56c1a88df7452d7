/*
 * Answers the text frames of a WebSocket connection, one answer per frame. `ping` gets a bare
 * `pong`; other text goes through `parse` and `obey`, whose result is sent back as JSON. The flag
 * `welcome` belongs to a single connection, so each new socket must send `auth` before
 * `publish_event` or `set_meta` has an effect.
 */
import type { WebSocket } from 'ws'
import { ErrorCode, type SocketAnswer, type SocketCommand } from './contract.ts'
import type { CloudData } from './data.ts'
import type { Switches } from './switches.ts'
import type { Tokens } from './tokens.ts'

/** Serves one connection of the events socket. Repeated events are acknowledged again but stored once. */
export function serveEvents(socket: WebSocket, data: CloudData, tokens: Tokens, switches: () => Switches): void {
  let welcome = false
  const answer = (message: SocketAnswer) => socket.send(JSON.stringify(message))

  // Without a listener, Node would throw the `error` event and could end the whole process.
  socket.on('error', () => socket.terminate())
  socket.on('message', frame => {
    if (switches().unreachable) return socket.terminate()
    const text = String(frame)
    if (text === 'ping') return socket.send('pong')
    try {
      answer(obey(parse(text)))
    } catch (error) {
      // usually a full disk, and the command will be repeated
      console.error('A command of the events socket failed:', error)
      answer({ errors: [{ code: 'fault', title: 'The cloud on this computer failed', status: 500 }] })
    }
  })

  function obey(command: SocketCommand | undefined): SocketAnswer {
    if (command?.cmd === 'auth') {
      // A later `auth` with a bad token sets this back to false, so the connection loses its
      // access again.
      welcome = !!tokens.findUser('app', command.token)
      return welcome ? { msg: 'welcome' } : refused
    }
    if (!welcome) return refused
    if (command?.cmd === 'publish_event' && typeof command.event?.id === 'string') {
      // Checked before storing, so a refused event leaves no trace in the data.
      if (switches().refusedTopic === command.event.topic) return unwanted
      data.addEvent(command.event)
      return { data: { id: command.event.id, topic: String(command.event.topic) } }
    }
    if (command?.cmd === 'set_meta') {
      data.setSetting('meta', JSON.stringify(command.value ?? {}))
      return { data: { meta: {} } }
    }
    return {
      errors: [{ code: 'unknown-command', title: 'This is no command of the events socket', status: 400 }],
    }
  }
}

const refused: SocketAnswer = {
  errors: [{ code: ErrorCode.invalidToken, title: 'The token is missing, forged or too old', status: 401 }],
}

const unwanted: SocketAnswer = {
  errors: [{ code: 'switched', title: 'A test wants this answer', status: 422 }],
}

function parse(text: string): SocketCommand | undefined {
  // Broken JSON becomes `undefined`, which `obey` answers like an unknown command, or with the
  // refusal before `auth`.
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
