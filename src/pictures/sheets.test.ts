import { expect, test, vi } from 'vitest'
import { draw, drawBehind, drawInto } from './sheets.ts'

/** A canvas whose content reaches the screen two frames after it was painted. */
class Canvas {
  style: Record<string, string> = {}
  dataset: Record<string, string> = {}
  onScreen = ''
  remove() {}
  getContext = () => ({
    fillRect() {},
    drawImage: ({ name }: { name: string }) => onFrame(() => onFrame(() => (this.onScreen = name))),
  })
}
const canvases: Canvas[] = []
const createElement = () => canvases[canvases.push(new Canvas()) - 1]
const onFrame = (work: () => void) => setTimeout(work, 5)
vi.stubGlobal('document', { createElement })
vi.stubGlobal('requestAnimationFrame', onFrame)
vi.stubGlobal('devicePixelRatio', 1)

const seen = () => canvases.find(({ dataset }) => dataset.testid)?.onScreen
const place = { x: 0, y: 0, width: 10, height: 10 }
const photograph = (name: string) => {
  const bitmap = { name, width: 10, height: 10 } as unknown as ImageBitmap
  return { parts: [{ bitmap, place }], ground: '#000' }
}

test('a key pressed while the next photograph is drawn ahead never shows an earlier one', async () => {
  const [first, second, third] = ['first', 'second', 'third'].map(photograph)
  drawInto({ element: { append() {}, prepend() {} } as unknown as HTMLElement, size: { width: 10, height: 10 } })
  draw(first!)
  await expect.poll(() => canvases).toHaveLength(2) // the one that stood in, and the final one
  await expect.poll(() => canvases[1]!.dataset.testid).toBeDefined()
  drawBehind(second!)
  await expect.poll(() => canvases[2]!.onScreen).toBe('second')
  await new Promise<void>(resolve => onFrame(resolve))
  draw(second!)
  expect(seen()).toBe('second')
  drawBehind(third!)
  draw(third!)
  expect(seen()).toBe('second')
  await expect.poll(seen).toBe('third')
  expect(canvases[1]!.onScreen, 'what a busy screen may still show').toBe('first')
})
