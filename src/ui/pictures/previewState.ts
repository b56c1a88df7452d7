/** A picture as it can be drawn now, with the degrees by which it is still to be turned clockwise. */
export interface PictureFrame {
  image: ImageBitmap | HTMLImageElement | HTMLCanvasElement
  rotation: number
}

/** How far the small picture of a photograph has come. `standin`: something can be seen, and better is on its way. */
export type StyledPreviewState =
  | { kind: 'loading' }
  | { kind: 'unavailable' }
  | { kind: 'standin'; frame: PictureFrame; frameFor: string; awaiting: 'unstyled' | 'styled' }
  | { kind: 'settled'; frame: PictureFrame; frameFor: string }

export const initialPreviewState: StyledPreviewState = { kind: 'loading' }
