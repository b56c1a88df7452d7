/** The limits in percent of the window. */
export const widthLimits = { min: 20, max: 41 }
const presets = [20, 27, 34, 41]
const STEP = 7

/** Returns the width one step wider or narrower. After a drag, it moves to the next preset width. */
export function steppedWidth(width: number, direction: 1 | -1): number {
  if (presets.includes(width))
    return Math.ceil(Math.min(widthLimits.max, Math.max(widthLimits.min, width + direction * STEP)))
  const next = direction > 0 ? presets.find(preset => preset > width) : presets.findLast(preset => preset < width)
  return next ?? width
}
