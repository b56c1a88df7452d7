import { setTimeout as sleep } from 'node:timers/promises'
import type { Pointer, SelectionRequest } from 'x11'
import type { DragPicture } from '../types.ts'
import { DragTarget, findTarget, type Place } from './dragTarget.ts'
import { PointerPicture } from './pointerPicture.ts'
import { uriList } from './uriList.ts'
import { ask, connect, type XServer } from './xServer.ts'

const LEFT_BUTTON = 0x100
const ESCAPE_KEY = 9
const LOOKS_EVERY_MS = 8
/**
 * A program may take this long to accept dropped files. A browser checks each file and refuses until it has finished.
 */
const AGREES_WITHIN_MS = 2000
const THINKS_MS = 4
/** A program may take this long to read the files that it has accepted. */
const READS_WITHIN_MS = 600_000
/** Larger portions would exceed the limit for one message to the server. */
const PORTION = 200_000

interface FileDragOptions {
  files: readonly string[]
  picture?: DragPicture
  /** The process whose window the files come from. It does not accept them back. */
  owner: number
  /** Replaces the connection to the screen's server, for tests. */
  stream?: object
}

/**
 * Drags copies of files to other programs, for as long as the left button is held. Returns false when the desktop does
 * not allow it. Only then, the browser does it: other programs accept no files from its pages, and it needs seconds for
 * thousands.
 */
export async function dragFiles(options: FileDragOptions): Promise<boolean> {
  const server = await connect(options.stream).catch(() => undefined)
  if (!server) return false
  // An X server that runs inside another kind of desktop does not see button presses in our window.
  const isSeen = isHeld(await readPointer(server))
  if (isSeen) void new FileDrag(server, options).follow()
  else server.client.terminate()
  return isSeen
}

const readPointer = ({ client, root }: XServer) => ask<Pointer>(answer => client.QueryPointer(root, answer))
const isHeld = ({ keyMask }: Pointer) => (keyMask & LEFT_BUTTON) !== 0

class FileDrag {
  #server: XServer
  #options: FileDragOptions
  /** The window that represents ours. */
  #source: number
  #picture: PointerPicture | undefined
  #target: DragTarget | undefined
  /** Whether another drag has begun. */
  #isOver = false

  constructor(server: XServer, options: FileDragOptions) {
    this.#server = server
    this.#options = options
    const { client, root, atoms } = server
    this.#source = client.AllocID()
    client.CreateWindow(this.#source, root, -10, -10, 1, 1)
    client.SetSelectionOwner(this.#source, atoms.XdndSelection)
    this.#picture = options.picture && new PointerPicture(server, options.picture)
    client.on('event', event => {
      if (event.name === 'SelectionRequest') this.#tellFiles(event)
      if (event.name === 'SelectionClear') this.#isOver = true
      if (event.name !== 'ClientMessage') return
      this.#target?.hear(event)
      if (event.message_type === atoms.XdndFinished) client.terminate()
    })
  }

  async follow(): Promise<void> {
    for (;;) {
      const pointer = await readPointer(this.#server)
      const place = { x: pointer.rootX, y: pointer.rootY }
      if (await this.#isGivenUp()) return this.#end()
      await this.#moveTo(pointer.root, place)
      if (!isHeld(pointer)) return this.#letGo(place)
      await sleep(LOOKS_EVERY_MS)
    }
  }

  async #isGivenUp(): Promise<boolean> {
    const keys = await ask<Buffer>(answer => this.#server.client.QueryKeymap(answer))
    return ((keys[ESCAPE_KEY >> 3]! >> (ESCAPE_KEY & 7)) & 1) === 1
  }

  async #moveTo(root: number, place: Place): Promise<void> {
    const window = await findTarget(this.#server, root, place)
    const wanted = window?.owner === this.#options.owner ? undefined : window
    if (wanted?.id !== this.#target?.window.id) {
      this.#target?.leave()
      this.#target = wanted && new DragTarget(this.#server, this.#source, wanted)
    }
    this.#target?.tellPlace(place)
    this.#picture?.follow(place, this.#target?.isWelcome ?? false)
  }

  async #letGo(place: Place): Promise<void> {
    this.#picture?.close()
    const target = this.#target
    const late = performance.now() + AGREES_WITHIN_MS + this.#options.files.length * THINKS_MS
    while (target && !this.#isOver && performance.now() < late) {
      if (target.takes(place)) {
        target.drop()
        setTimeout(() => this.#server.client.terminate(), READS_WITHIN_MS).unref()
        return
      }
      target.tellPlace(place)
      await sleep(LOOKS_EVERY_MS)
    }
    this.#end()
  }

  #end(): void {
    this.#target?.leave()
    this.#server.client.terminate()
  }

  /** Answers another program's request for the dragged files. */
  #tellFiles(request: SelectionRequest): void {
    const { client, atoms } = this.#server
    const { requestor, target } = request
    const property = request.property || target
    const isKnown = target === atoms['text/uri-list'] || target === atoms.TARGETS
    if (target === atoms.TARGETS)
      client.ChangeProperty(0, requestor, property, atoms.ATOM, 32, [atoms['text/uri-list']])
    else if (isKnown) {
      const list = uriList(this.#options.files)
      for (let at = 0; at < list.length; at += PORTION)
        client.ChangeProperty(at ? 2 : 0, requestor, property, target, 8, list.subarray(at, at + PORTION))
    }
    const answer = { ...request, type: undefined, name: 'SelectionNotify', property: isKnown ? property : 0 }
    client.SendEvent(requestor, 0, 0, answer)
  }
}
