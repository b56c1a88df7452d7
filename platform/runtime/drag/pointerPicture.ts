import type { DragPicture } from '../types.ts'
import type { Place } from './dragTarget.ts'
import type { XServer } from './xServer.ts'

/** The distance to the right of the pointer and below it. */
const BESIDE = 12
/** The colour depth of nearly every screen. With any other, pixels are not four bytes in our order. */
const DEPTH = 24

/** Shows a small picture of the dragged files beside the pointer. It disappears with the connection. */
export class PointerPicture {
  #server: XServer
  #window: number
  #looks: { carried: number; taken: number }
  #isTaken = false

  constructor(server: XServer, { width, height, carried, taken }: DragPicture) {
    const { client, root, atoms } = server
    const load = (pixels: string) => {
      const [look, context] = [client.AllocID(), client.AllocID()]
      client.CreatePixmap(look, root, DEPTH, width, height)
      client.CreateGC(context, look, {})
      client.PutImage(2, look, context, width, height, 0, 0, 0, DEPTH, blueFirst(Buffer.from(pixels, 'base64')))
      return look
    }
    this.#server = server
    this.#looks = { carried: load(carried), taken: load(taken) }
    this.#window = client.AllocID()
    const values = { backgroundPixmap: this.#looks.carried, overrideRedirect: 1 }
    client.CreateWindow(this.#window, root, 0, 0, width, height, 0, 0, 0, 0, values)
    client.ChangeProperty(0, this.#window, atoms._NET_WM_WINDOW_TYPE, atoms.ATOM, 32, [atoms._NET_WM_WINDOW_TYPE_DND])
    client.require('shape', (error, shape) => {
      if (error) return
      shape.Rectangles(shape.Op.Set, shape.Kind.Input, this.#window, 0, 0, []) // lets the pointer through
      client.MapWindow(this.#window)
    })
  }

  follow({ x, y }: Place, isTaken: boolean): void {
    const { client } = this.#server
    client.ConfigureWindow(this.#window, { x: x + BESIDE, y: y + BESIDE, stackMode: 0 })
    if (isTaken === this.#isTaken) return
    this.#isTaken = isTaken
    client.ChangeWindowAttributes(this.#window, { backgroundPixmap: this.#looks[isTaken ? 'taken' : 'carried'] })
    client.ClearArea(this.#window, 0, 0, 0, 0, 0)
  }

  close(): void {
    this.#server.client.UnmapWindow(this.#window)
  }
}

function blueFirst(pixels: Buffer): Buffer {
  for (let at = 0; at < pixels.length; at += 4) {
    const red = pixels[at]!
    pixels[at] = pixels[at + 2]!
    pixels[at + 2] = red
  }
  return pixels
}
