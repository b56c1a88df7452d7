/**
 * The environment in which each unit test of the page begins: the main process does not answer, the storage is empty,
 * and no picture is decoded. A test replaces only what it needs.
 */
const stored = new Map<string, string>()
const tessaryApi = {
  environment: { platform: 'windows', quorrinPort: 0 },
  log: { info() {}, warn() {}, error() {} },
}

Object.assign(globalThis, {
  tessaryApi,
  window: globalThis,
  localStorage: {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
    removeItem: (key: string) => void stored.delete(key),
    clear: () => stored.clear(),
  },
  requestAnimationFrame: (draw: FrameRequestCallback) => setTimeout(draw),
  Worker: class extends EventTarget {
    postMessage() {}
  },
})
