// A frame of 3 pixels, open where the scene continues. W and H are the right and the lower edge of its box.
const shapes = {
  verticalFirst: '0 0,W 0,W H-11,W-11 H,0 H,0 3,3 3,3 H-3,W-13 H-3,W-3 H-13,W-3 3,0 3,0 0',
  verticalMiddle: '0 0,W-11 0,W 11,W H-11,W-11 H,0 H,0 3,3 3,3 H-3,W-13 H-3,W-3 H-13,W-3 13,W-13 3,0 3,0 0',
  verticalLast: '0 0,W-11 0,W 11,W H,0 H,0 3,3 3,3 H-3,W-3 H-3,W-3 13,W-13 3,0 3,0 0',
  horizontalFirst: '3 H,3 0,W-11 0,W 11,W H,3 H,3 H-3,W-3 H-3,W-3 13,W-13 3,3 3,3 H,3 H',
  horizontalMiddle: '0 H,0 11,11 0,W-11 0,W 11,W H,3 H,3 H-3,W-3 H-3,W-3 13,W-13 3,13 3,3 13,3 H,0 H',
  horizontalLast: '0 H,0 11,11 0,W 0,W H,3 H,3 H-3,W-3 H-3,W-3 3,13 3,3 13,3 H,0 H',
}

/** The shapes as values for the CSS property `clip-path`. */
export const sceneHaloClipShapes = Object.fromEntries(
  Object.entries(shapes).map(([name, points]) => [name, `polygon(${points.split(',').map(toCss).join(',')})`]),
) as Record<keyof typeof shapes, string>

function toCss(point: string): string {
  const values = point.split(' ')
  return values
    .map(value => {
      const [edge, inset] = value.split('-')
      if (edge !== 'W' && edge !== 'H') return `${value}px`
      return inset ? `calc(100% - ${inset}px)` : '100%'
    })
    .join(' ')
}

/** Returns the shape for a part of the strip. A strip with only one scene has the shape of the first part. */
export function sceneHaloShape(onBottom: boolean, isFirst: boolean, isLast: boolean): string {
  const place = isFirst ? 'First' : isLast ? 'Last' : 'Middle'
  return sceneHaloClipShapes[`${onBottom ? 'horizontal' : 'vertical'}${place}`]
}
