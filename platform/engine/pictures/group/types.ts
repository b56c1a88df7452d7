import type { ImageToGroup } from '../types.ts'

/** An image whose picture was analysed. */
export type Found = ImageToGroup & Required<Pick<ImageToGroup, 'findings'>>
