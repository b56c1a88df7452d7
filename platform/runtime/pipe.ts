import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js'

type Commands = ProtocolMapping.Commands
type Input<Method extends keyof Commands> = Commands[Method]['paramsType'][0]
type Output<Method extends keyof Commands> = Commands[Method]['returnType']
type Waiting = { method: string; resolve: (value: never) => void; reject: (error: Error) => void }

/** Speaks the browser's own protocol over two streams: JSON texts, each followed by a zero byte. */
export class Pipe extends EventEmitter<ProtocolMapping.Events & { gone: [] }> {
  #output: Writable
  #waiting = new Map<number, Waiting>()
  #lastId = 0
  #rest: Buffer[] = []

  constructor(output: Writable, input: Readable) {
    super()
    this.#output = output
    output.on('error', () => {}) // "close" below reports a browser that has ended
    input.on('error', () => {})
    input.on('data', (chunk: Buffer) => this.#read(chunk))
    input.on('close', () => this.#close())
  }

  send<Method extends keyof Commands>(
    method: Method,
    params?: Input<Method>,
    sessionId?: string,
  ): Promise<Output<Method>> {
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId
      this.#waiting.set(id, { method, resolve, reject })
      this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })
  }

  #read(chunk: Buffer): void {
    let from = 0
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, from)) {
      const text = Buffer.concat([...this.#rest, chunk.subarray(from, end)]).toString()
      this.#rest = []
      from = end + 1
      this.#receive(JSON.parse(text))
    }
    if (from < chunk.length) this.#rest.push(chunk.subarray(from))
  }

  #receive(message: { id?: number; method?: string; params?: never; result?: never; error?: { message: string } }) {
    if (message.id === undefined) {
      this.emit(message.method as keyof ProtocolMapping.Events, ...([message.params] as never))
      return
    }
    const waiting = this.#waiting.get(message.id)
    this.#waiting.delete(message.id)
    if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`))
    else waiting?.resolve(message.result as never)
  }

  #close(): void {
    for (const { method, reject } of this.#waiting.values()) reject(new Error(`${method}: the browser has gone`))
    this.#waiting.clear()
    this.emit('gone')
  }
}
