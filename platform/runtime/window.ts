import type { ChildProcess } from 'node:child_process'
import { EventEmitter, once } from 'node:events'
import { rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import type { Duplex } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol/types/protocol.js'
import { inOneSpelling } from '../disk.ts'
import { styleBlankPage } from './browser.ts'
import { dragFiles } from './drag/fileDrag.ts'
import { ASK_PATH, installLink, ORIGIN } from './page.ts'
import { answerFromFolder } from './pageFiles.ts'
import { Pipe } from './pipe.ts'
import { BrowserWindowPlace } from './place.ts'
import { arrangeCommand, startProgram } from './programs.ts'
import type { AppWindow, Arrangement, Bounds, DragPicture, EditCommand, WindowEvents, WindowOptions } from './types.ts'
import { pack, unpack } from './wire.ts'
import { within } from './within.ts'

export const START_ADDRESS = `${ORIGIN}/index.html`

/** The time limit for each step of the start, including loading the page. */
export const STEP_TAKES = 15_000
/** A page also asks before it reloads. Soon after a navigation has begun, the question does not mean closing. */
const RELOADS_WITHIN = 5000
const HANGS_AFTER = 3000
/** With this many files, the browser's drag delays the page by only one or two frames. */
const DRAG_PORTION = 40

export interface BrowserSetting {
  program: string
  profile: string
  headless: boolean
  debugPort: string | undefined
  /** The language that the page sees as the system's. The browser itself may have been installed without it. */
  locale: string
  /** The time limit for each step of the start. Without one, the usual limit applies. */
  patience?: number
  openExternal(address: string): void
  /** Opens a page in the user's own browser, after the system has given it to this one. */
  handOn(address: string): void
  onClosed(): void
}

/** Without this limit, a page whose address the browser refuses would stay open forever, unseen. */
const EMPTY_PAGE_MS = 20_000

export class BrowserWindow extends EventEmitter<WindowEvents> implements AppWindow {
  address = ''
  focused = true
  place!: BrowserWindowPlace
  #browser: BrowserSetting
  #options: WindowOptions
  #child: ChildProcess
  #pipe: Pipe
  #target = ''
  #session = ''
  /** The page's script context, or 0 while our page is not there. */
  #context = 0
  #crashed = false
  #closed = false
  #navigating = Number.NEGATIVE_INFINITY
  #developerTools = new Set<string>()
  #strangers = new Set<string>()

  constructor(browser: BrowserSetting, options: WindowOptions, child: ChildProcess) {
    super()
    this.#browser = browser
    this.#options = options
    this.#child = child
    this.#pipe = new Pipe(child.stdio[3] as Duplex, child.stdio[4] as Duplex)
  }

  /** Connects to the browser. `patience` is the time limit for each step. */
  async attach(patience: number): Promise<void> {
    const pipe = this.#pipe
    const bridge = this.#options.bridge() // runs while the browser starts
    const step = <Answer>(work: Promise<Answer>, name: string) =>
      within(patience, work, `The browser that shows the window hangs: ${name}`)
    this.#target = await step(this.#findPage(), 'no page')
    const session = pipe.send('Target.attachToTarget', { targetId: this.#target, flatten: true })
    this.#session = (await step(session, 'the page is not reached')).sessionId
    this.#listen()
    const send = this.#send
    const dress = styleBlankPage(this.#options)
    const prepared = Promise.all([
      send('Page.addScriptToEvaluateOnNewDocument', { source: dress }),
      send('Runtime.evaluate', { expression: dress }),
      pipe.send('Browser.getWindowForTarget', { targetId: this.#target }),
      this.#grantPermissions(),
      pipe.send('Target.setDiscoverTargets', { discover: true }),
      this.#prefixUserAgent(),
      send('Page.enable'),
      send('Runtime.enable'),
      send('DOM.enable'),
      send('Inspector.enable'),
      send('Runtime.addBinding', { name: '__send' }),
      send('Fetch.enable', { patterns: [{ urlPattern: `${ORIGIN}/*` }] }),
    ])
    const { windowId } = (await step(prepared, 'the page does not answer'))[2]
    const source = linkScript(await bridge)
    await step(send('Page.addScriptToEvaluateOnNewDocument', { source }), 'the page takes no script')
    const onChange = (bounds: Bounds) => this.emit('bounds-changed', bounds)
    this.place = new BrowserWindowPlace({
      ...this.#options,
      headless: this.#browser.headless,
      windowId,
      send,
      onChange,
    })
  }

  canAnswer(): Promise<boolean> {
    if (this.#closed || this.#crashed || this.#context === 0) return Promise.resolve(false)
    const answer = this.#send('Runtime.evaluate', { expression: '0' }).then(
      () => true,
      () => false,
    )
    return Promise.race([answer, sleep(HANGS_AFTER, false, { ref: false })])
  }

  condition() {
    const onErrorPage = this.address.startsWith('data:')
    return { rendererDestroyed: this.#closed, rendererCrashed: this.#crashed, onErrorPage }
  }

  send(channel: string, ...args: unknown[]): void {
    this.#post([0, channel, ...args])
  }

  async load(address: string): Promise<void> {
    if (address.startsWith(ORIGIN)) this.#watchLoading()
    const { errorText } = await this.#send('Page.navigate', { url: address })
    // Errors of our own page are reported where its requests are answered.
    if (errorText && errorText !== 'net::ERR_ABORTED' && !address.startsWith(ORIGIN))
      this.emit('failed', errorText, errorText, address)
  }

  reload(): void {
    this.#quiet('Page.reload')
  }

  focus(): void {
    this.#quiet('Page.bringToFront')
  }

  arrange(how: Arrangement): void {
    startProgram(arrangeCommand(how, this.#child.pid!))
  }

  edit(command: EditCommand): void {
    this.#quiet('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] })
  }

  toggleDeveloperTools(): void {
    if (this.#developerTools.size) {
      for (const targetId of this.#developerTools) this.#pipe.send('Target.closeTarget', { targetId }).catch(() => {})
    } else this.#pipe.send('Target.openDevTools', { targetId: this.#target }).catch(() => {})
  }

  setZoom(factor: number): void {
    this.#evaluate(`document.documentElement.style.zoom = ${Number(factor)}`)
  }

  async dragFiles(files: string[], picture: DragPicture): Promise<void> {
    if (!files.length) return
    const isDragged = !this.#browser.headless && (await dragFiles({ files, picture, owner: this.#child.pid! }))
    if (isDragged) this.#evaluate("__drag.show('grabbing')", { contextId: this.#context })
    else await this.#dragWithBrowser(files)
  }

  /** Sends the files to the page, which starts the drag once it has all of them. */
  async #dragWithBrowser(files: string[]): Promise<void> {
    const contextId = this.#context
    const ask = async (expression: string) => (await this.#send('Runtime.evaluate', { expression, contextId })).result
    const [input, turn] = await Promise.all([ask('__drag.input'), ask('__drag.turn()')])
    for (let at = 0; at < files.length; at += DRAG_PORTION) {
      const isLast = at + DRAG_PORTION >= files.length
      const portion = files.slice(at, at + DRAG_PORTION)
      await this.#send('DOM.setFileInputFiles', { files: portion, objectId: input.objectId! })
      if (!(await ask(`__drag.take(${turn.value}, ${isLast})`)).value) return
    }
  }

  /**
   * Presses the mouse button again. The browser starts one drag for each press, and the page has postponed that one. A
   * session that sends a press also has to handle the drag that follows, unless it has ended. So this uses a separate
   * session.
   */
  async #pressAgain(at: { x: number; y: number }): Promise<void> {
    const { sessionId } = await this.#pipe.send('Target.attachToTarget', { targetId: this.#target, flatten: true })
    const press = { type: 'mousePressed', ...at, button: 'left', buttons: 1, clickCount: 1 } as const
    await this.#pipe.send('Input.dispatchMouseEvent', press, sessionId)
    await this.#pipe.send('Target.detachFromTarget', { sessionId })
  }

  async clearData(): Promise<void> {
    await this.#send('Storage.clearDataForOrigin', { origin: ORIGIN, storageTypes: 'all' })
    await this.#send('Network.clearBrowserCache')
    // The browser is still using its folder, so it is deleted when the program quits, before it starts again.
    const remove = () => rmSync(this.#browser.profile, { recursive: true, force: true, maxRetries: 5 })
    process.prependOnceListener('exit', remove)
  }

  async debugAddress(): Promise<string | null> {
    if (!this.#browser.debugPort) return null
    for (;;) {
      const text = await readFile(path.join(this.#browser.profile, 'DevToolsActivePort'), 'utf8').catch(() => '')
      const port = text.split('\n')[0]
      if (port) return `http://127.0.0.1:${port}`
      await sleep(20)
    }
  }

  /** Kills a browser whose window never appeared, without sending any events. */
  abandon(): void {
    this.#pipe.removeAllListeners()
    this.#child.kill('SIGKILL')
  }

  get hasClosed(): boolean {
    return this.#closed
  }

  destroy(): void {
    if (this.#closed) return
    this.#pipe.send('Browser.close').catch(() => {})
    setTimeout(() => this.#child.kill('SIGKILL'), 1000).unref()
  }

  #listen(): void {
    const pipe = this.#pipe
    const isTop = (frameId: string | undefined) => frameId === this.#target
    pipe.once('gone', () => this.#close())
    pipe.on('Runtime.executionContextCreated', ({ context }) => {
      if (!context.auxData.isDefault || !isTop(context.auxData.frameId)) return
      this.#context = context.origin === ORIGIN ? context.id : 0
      this.#crashed = false
      if (this.#context) this.emit('loading')
    })
    pipe.on('Runtime.bindingCalled', ({ executionContextId, payload }) => {
      if (executionContextId === this.#context) void this.#answerCall(payload)
    })
    // The page can only keep its window open after a user gesture.
    pipe.on('Page.domContentEventFired', () => this.#evaluate('0', { userGesture: true }))
    pipe.on('Page.loadEventFired', () => {
      this.#quiet('Page.resetNavigationHistory') // removes the way back to the blank start page
      // it may have loaded before anybody listened
      const isBlankPage = !this.address || /^data:[^/]*,$/.test(this.address)
      if (!isBlankPage) this.emit('loaded')
    })
    pipe.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
      if (isTop(frameId) && !/sameDocument/i.test(navigationType)) this.#navigating = performance.now()
    })
    pipe.on('Page.frameNavigated', ({ frame }) => {
      if (!isTop(frame.id)) return
      this.#navigating = Number.NEGATIVE_INFINITY
      this.address = frame.url
      if (!frame.url.startsWith(ORIGIN)) this.#context = 0
    })
    pipe.on('Page.frameResized', () => this.place?.look())
    pipe.on('Page.javascriptDialogOpening', ({ type }) => {
      const closing = type === 'beforeunload' && performance.now() - this.#navigating > RELOADS_WITHIN
      this.#quiet('Page.handleJavaScriptDialog', { accept: !closing })
      if (closing) this.emit('close')
    })
    pipe.on('Inspector.targetCrashed', () => {
      this.#crashed = true
      this.emit('crashed')
    })
    pipe.on('Target.detachedFromTarget', ({ sessionId }) => {
      if (sessionId === this.#session) this.destroy() // a headless browser would keep running without its window
    })
    pipe.on('Target.targetCreated', ({ targetInfo }) => this.#meetTarget(targetInfo))
    pipe.on('Target.targetInfoChanged', ({ targetInfo }) => this.#meetTarget(targetInfo))
    pipe.on('Target.targetDestroyed', ({ targetId }) => {
      if (this.#developerTools.delete(targetId)) this.emit('developer-tools', false)
    })
    pipe.on('Fetch.requestPaused', paused => {
      this.#answerRequest(paused).catch(() => {
        this.#quiet('Fetch.failRequest', { requestId: paused.requestId, errorReason: 'Failed' })
      })
    })
  }

  /**
   * Handles a new page of the browser. Developer tools are only noted. Any other page is closed and opens in the user's
   * own browser, unless it is a dropped file.
   */
  #meetTarget({ targetId, type, url, openerId }: Protocol.Target.TargetInfo): void {
    if (targetId === this.#target) return
    if (url.startsWith('devtools:')) {
      if (this.#developerTools.has(targetId)) return
      this.#developerTools.add(targetId)
      this.emit('developer-tools', true)
    } else if (type === 'page') {
      const close = () => this.#pipe.send('Target.closeTarget', { targetId }).catch(() => {})
      if (!url || url === 'about:blank')
        setTimeout(close, EMPTY_PAGE_MS).unref() // its address may still be missing
      else if (!this.#strangers.has(targetId)) {
        this.#strangers.add(targetId) // it is reported again until it has closed
        void close()
        if (openerId) this.#browser.openExternal(url)
        else this.#browser.handOn(url)
      }
    }
  }

  async #answerCall(payload: string): Promise<void> {
    const [id, channel, args] = unpack(payload) as [number, string, unknown[]]
    if (id === 0)
      return channel.startsWith('runtime/') ? this.#ownMessage(channel, args) : this.#options.onMessage(channel, args)
    try {
      const answer = channel === 'runtime/dropped-paths' ? this.#droppedPaths() : this.#options.onRequest(channel, args)
      this.#post([id, 'value', await answer])
    } catch (error) {
      this.#post([id, 'error', error instanceof Error ? error : new Error(String(error))])
    }
  }

  #ownMessage(channel: string, [value]: unknown[]): void {
    if (channel === 'runtime/open-external') this.#browser.openExternal(String(value))
    if (channel === 'runtime/press-again') void this.#pressAgain(value as { x: number; y: number }).catch(() => {})
    if (channel === 'runtime/focus') {
      this.focused = value === true
      this.emit(this.focused ? 'focus' : 'blur')
    }
  }

  async #droppedPaths(): Promise<string[]> {
    const { result } = await this.#send('Runtime.evaluate', { expression: '__dropped()', contextId: this.#context })
    const { result: entries } = await this.#send('Runtime.getProperties', {
      objectId: result.objectId!,
      ownProperties: true,
    })
    const files = entries.filter(entry => /^\d+$/.test(entry.name))
    return Promise.all(
      files.map(async file => {
        const { path } = await this.#send('DOM.getFileInfo', { objectId: file.value!.objectId! })
        return await inOneSpelling(path)
      }),
    )
  }

  async #answerRequest({
    requestId,
    request,
    frameId,
    resourceType,
  }: Protocol.Fetch.RequestPausedEvent): Promise<void> {
    const isAsked = new URL(request.url).pathname === ASK_PATH && frameId === this.#target
    const { status, headers, body } = isAsked
      ? { status: 200, headers: {}, body: await this.#answerQuestion(request) }
      : await answerFromFolder(this.#options.page, request.url, request.headers.Range)
    this.#quiet('Fetch.fulfillRequest', {
      requestId,
      responseCode: status,
      responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
      body: body.toString('base64'),
    })
    if (status === 404 && resourceType === 'Document' && frameId === this.#target)
      this.emit('failed', '-6', 'ERR_FILE_NOT_FOUND', request.url)
  }

  async #answerQuestion(request: Protocol.Network.Request): Promise<Buffer> {
    const text = request.postDataEntries?.map(({ bytes }) => Buffer.from(bytes ?? '', 'base64').toString()).join('')
    try {
      const [channel, args] = unpack(text ?? request.postData ?? '') as [string, unknown[]]
      return Buffer.from(pack(['value', await this.#options.onQuestion(channel, args)]))
    } catch (error) {
      return Buffer.from(pack(['error', error]))
    }
  }

  async #findPage(): Promise<string> {
    for (;;) {
      const { targetInfos } = await this.#pipe.send('Target.getTargets')
      const page = targetInfos.find(({ type }) => type === 'page')
      if (page) return page.targetId
      await sleep(5)
    }
  }

  /**
   * Grants all permissions in one call, because each call denies those that it does not list. The first one's name
   * depends on the browser's version.
   */
  async #grantPermissions(): Promise<void> {
    const common = ['clipboardReadWrite', 'clipboardSanitizedWrite', 'durableStorage', 'wakeLockScreen']
    const grant = (engine: string[]) => {
      const permissions = [...common, ...engine] as Protocol.Browser.PermissionType[]
      return this.#pipe.send('Browser.grantPermissions', { origin: ORIGIN, permissions })
    }
    await grant(['loopbackNetwork'])
      .catch(() => grant(['localNetworkAccess']))
      .catch(() => grant([]))
  }

  async #prefixUserAgent(): Promise<void> {
    const { userAgent } = await this.#pipe.send('Browser.getVersion')
    await this.#send('Emulation.setUserAgentOverride', {
      userAgent: `${this.#options.userAgentPrefix} ${userAgent.replace('HeadlessChrome', 'Chrome')}`,
    })
  }

  /** Crashes a page that hangs while loading, so that it is loaded again. */
  #watchLoading(): void {
    const patience = this.#browser.patience ?? STEP_TAKES
    within(patience, once(this, 'loaded'), 'The page does not load').catch(() => {
      if (!this.#closed) this.#quiet('Page.crash')
    })
  }

  #close(): void {
    if (this.#closed) return
    this.#closed = true
    this.place?.end()
    this.emit('closed')
    this.#browser.onClosed()
  }

  #post(message: unknown[]): void {
    if (this.#context) this.#evaluate(`__receive(${JSON.stringify(pack(message))})`, { contextId: this.#context })
  }

  #evaluate(expression: string, more: Partial<Protocol.Runtime.EvaluateRequest> = {}): void {
    this.#quiet('Runtime.evaluate', { expression, ...more })
  }

  #send: Pipe['send'] = (method, params) => this.#pipe.send(method, params, this.#session)

  /** Sends a command that may come too late, because the page or the request may be gone. */
  #quiet: (...args: Parameters<Pipe['send']>) => void = (method, params) => {
    this.#send(method, params).catch(() => {})
  }
}

function linkScript(bridge: string): string {
  const link = `(${installLink})(${JSON.stringify(ORIGIN)}, ${JSON.stringify(ASK_PATH)}, ${pack}, ${unpack})`
  return `{ const link = ${link}; if (link) (${bridge})(link) }` // the braces hide the link from the page
}
