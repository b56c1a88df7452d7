/** The parts of the package that dragging and its test use. */
declare module 'x11' {
  import type { EventEmitter } from 'node:events'

  type Answer<Value> = (error: Error | null | undefined, value: Value) => void
  type Id = number

  type Values = Record<string, number>
  interface Shape {
    Op: { Set: number }
    Kind: { Input: number }
    Rectangles(op: number, kind: number, window: Id, x: number, y: number, rectangles: []): void
  }
  interface Display {
    client: XClient
    screen: { root: Id }[]
  }
  interface Pointer {
    root: Id
    rootX: number
    rootY: number
    /** Includes the buttons that are held. */
    keyMask: number
  }
  interface SelectionRequest {
    name: 'SelectionRequest'
    time: number
    requestor: Id
    selection: Id
    target: Id
    property: Id
  }
  interface ClientMessage {
    name: 'ClientMessage'
    wid: Id
    message_type: Id
    data: number[]
  }
  interface SelectionNotify extends Omit<SelectionRequest, 'name'> {
    name: 'SelectionNotify'
  }
  type XEvent = SelectionRequest | SelectionNotify | ClientMessage | { name: 'SelectionClear' }
  interface XClient extends EventEmitter<{ event: [XEvent]; error: [Error] }> {
    AllocID(): Id
    InternAtom(onlyIfExists: boolean, name: string, answer: Answer<Id>): void
    QueryPointer(window: Id, answer: Answer<Pointer>): void
    QueryKeymap(answer: Answer<Buffer>): void
    TranslateCoordinates(from: Id, to: Id, x: number, y: number, answer: Answer<{ child: Id }>): void
    // biome-ignore format: one line
    GetProperty(remove: 0 | 1, window: Id, name: Id, type: Id, from: number, length: number, answer: Answer<{ data: Buffer }>): void
    ChangeProperty(mode: 0 | 1 | 2, window: Id, name: Id, type: Id, bits: 8 | 16 | 32, data: Buffer | number[]): void
    // biome-ignore format: one line
    CreateWindow(id: Id, parent: Id, x: number, y: number, width: number, height: number, border?: 0, depth?: 0, kind?: 0, visual?: 0, values?: Values): void
    ConfigureWindow(window: Id, values: Values): void
    ChangeWindowAttributes(window: Id, values: Values): void
    ClearArea(window: Id, x: number, y: number, width: number, height: number, exposes: 0): void
    UnmapWindow(window: Id): void
    CreatePixmap(id: Id, on: Id, depth: number, width: number, height: number): void
    CreateGC(id: Id, on: Id, values: Values): void
    // biome-ignore format: one line
    PutImage(format: 2, on: Id, context: Id, width: number, height: number, x: 0, y: 0, pad: 0, depth: number, pixels: Buffer): void
    require(extension: 'shape', answer: Answer<Shape>): void
    MapWindow(window: Id): void
    SetSelectionOwner(window: Id, selection: Id): void
    ConvertSelection(asker: Id, selection: Id, type: Id, property: Id): void
    SendEvent(to: Id, propagates: 0 | 1, mask: number, event: object): void
    SendClientMessage(to: Id, window: Id, type: Id, bits: 32, data: number[], mask: number): void
    terminate(): void
  }
  /** Simulates a screen. */
  interface ScreenServer extends EventEmitter {
    readonly clients: ReadonlySet<unknown>
    addClientStream(stream: object): void
    injectPointerMove(x: number, y: number): void
    injectButton(button: number, isPressed: boolean): void
    injectKey(key: number, isPressed: boolean): void
  }
  export function createServer(): ScreenServer
  export function createClient(options: { shm: 'off'; stream?: object }, answer: Answer<Display>): XClient
}

declare module 'x11/lib/xserver/index.js' {
  export function createStreamPair(): [object, object]
}
