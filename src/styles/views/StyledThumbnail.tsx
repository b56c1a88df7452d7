import type { ComponentProps } from 'react'
import { CellThumbnail } from '../../pictures/views/CellThumbnail.tsx'
import { LargeImageThumbnail } from '../../pictures/views/LargeImageThumbnail.tsx'
import { Thumbnail } from '../../pictures/views/Thumbnail.tsx'
import { useInStyle, useThumbnailInStyle } from '../inStyle.ts'

/** Shows a photograph's thumbnail in its preset. */
export const StyledThumbnail = ({ image, place }: ComponentProps<typeof Thumbnail>) => (
  <Thumbnail image={useThumbnailInStyle(image)} place={place} />
)

export const StyledCellThumbnail = ({ image, place }: ComponentProps<typeof CellThumbnail>) => (
  <CellThumbnail image={useThumbnailInStyle(image)} place={place} />
)

export const StyledLargeThumbnail = ({ image }: ComponentProps<typeof LargeImageThumbnail>) => (
  <LargeImageThumbnail image={useInStyle(image)} />
)
