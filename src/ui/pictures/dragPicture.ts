/*
 * Scales the first canvas inside the dragged element, puts a row with the count below it, and
 * paints both looks in turn on one context, reading each out as base64 pixels before the next
 * covers it.
 */
import type { DragPicture } from '../../../platform/runtime/types.ts'
import { colours } from '../colours.ts'

const LONGEST = 96
const ROW = 22

/**
 * Draws the picture that follows the pointer while photographs are dragged to another program: one of them, and their
 * number.
 */
export function dragPicture(dragged: Element, count: number): DragPicture {
  const thumbnail = dragged.querySelector('canvas')
  // The longer side becomes 96 CSS pixels: a canvas of 300 × 200 at a pixel ratio of 2 gets the
  // scale 0.64 and so 192 × 128. Without a canvas, the scale is 0 and only the row of the number
  // remains.
  const scale = thumbnail ? (LONGEST * devicePixelRatio) / Math.max(thumbnail.width, thumbnail.height) : 0
  const width = Math.round(Math.max((thumbnail?.width ?? 0) * scale, 3 * ROW * devicePixelRatio))
  const photograph = Math.round((thumbnail?.height ?? 0) * scale)
  const row = Math.round(ROW * devicePixelRatio)
  const height = photograph + row
  const context = new OffscreenCanvas(width, height).getContext('2d', { alpha: false, willReadFrequently: true })!

  const draw = (isTaken: boolean) => {
    context.fillStyle = isTaken ? colours.metapod : colours.stealthBomber
    context.fillRect(0, 0, width, height)
    if (thumbnail)
      context.drawImage(thumbnail, (width - thumbnail.width * scale) / 2, 0, thumbnail.width * scale, photograph)
    context.fillStyle = colours.white
    context.font = `600 ${row * 0.6}px ${getComputedStyle(dragged).fontFamily}`
    Object.assign(context, { textAlign: 'center', textBaseline: 'middle' })
    const number = count.toLocaleString(document.documentElement.lang)
    context.fillText(isTaken ? `+ ${number}` : number, width / 2, photograph + row * 0.53)
    const { data } = context.getImageData(0, 0, width, height)
    // `btoa` takes only characters up to 255, so each byte of the RGBA data becomes one character
    // first.
    return btoa(Array.from(data, byte => String.fromCharCode(byte)).join(''))
  }
  return { width, height, carried: draw(false), taken: draw(true) }
}
