/** A picture that can be drawn now, with the degrees by which it must still be turned clockwise. */
export interface PictureFrame {
  image: ImageBitmap | HTMLImageElement | HTMLCanvasElement
  rotation: number
}

/**
 * The state of a photograph's small picture. With `standin`, something is visible and a better picture is on its way.
 */
export type StyledPreviewState =
  | { kind: 'loading' }
  | { kind: 'unavailable' }
  | { kind: 'standin'; frame: PictureFrame; frameFor: string; awaiting: 'unstyled' | 'styled' }
  | { kind: 'settled'; frame: PictureFrame; frameFor: string }

export const initialPreviewState: StyledPreviewState = { kind: 'loading' }
