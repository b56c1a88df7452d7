/*
 * Carries out a drag with real mouse input over the DevTools protocol and intercepts it, so that
 * no other program is needed as a target. A hook in the page notes the names of files added to the
 * drag, while the intercepted event tells which operations are allowed. The hook has to be in
 * place before the mouse is pressed.
 */
import type { Locator } from 'playwright-core'
import { expect } from 'vitest'

/**
 * Drags something out of the window. Returns which files another program would receive, and whether it may only copy
 * them.
 */
export async function dragOut(dragged: Locator): Promise<{ names: string[]; allows: 'copies' | 'more' }> {
  const page = dragged.page()
  await page.evaluate(() => {
    const { add } = DataTransferItemList.prototype
    DataTransferItemList.prototype.add = function (...[file]: unknown[]) {
      names.push((file as File).name)
      return add.call(this, file as File)
    }
    const names: string[] = []
    Object.assign(window, { carried: names })
  })
  const { x, y } = (await dragged.boundingBox())!
  const pointer = await page.context().newCDPSession(page)
  await pointer.send('Input.setInterceptDrags', { enabled: true })
  let allowed = 0
  pointer.once('Input.dragIntercepted', ({ data }) => {
    allowed = data.dragOperationsMask
  })
  const move = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', by: number) =>
    pointer.send('Input.dispatchMouseEvent', { type, x: x + by, y: y + by, button: 'left', buttons: 1, clickCount: 1 })
  await move('mousePressed', 20)
  let by = 20
  await expect
    .poll(() => {
      // Keeps the pointer moving between 20 and 69 pixels from the corner, first to 47, then to
      // 24, since a drag begins with movement.
      by = 20 + ((by + 7) % 50)
      void move('mouseMoved', by).catch(() => {}) // the move that begins the drag gets no answer
      return allowed
    })
    .toBeGreaterThan(0)
  const names = await page.evaluate(() => (window as unknown as { carried: string[] }).carried)
  await pointer.send('Input.dispatchDragEvent', {
    type: 'dragCancel',
    x,
    y,
    data: { items: [], dragOperationsMask: 0 },
  })
  await move('mouseReleased', by)
  await pointer.detach()
  // The mask is a set of bits: 1 alone means copying, while 3 would allow linking as well.
  return { names, allows: allowed === COPY ? 'copies' : 'more' }
}
const COPY = 1
