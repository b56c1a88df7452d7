/*
 * Wraps three thumbnail components so that each gets its image from a styling hook instead of
 * directly from the caller.
 */
import type { ComponentProps } from 'react'
import { CellThumbnail } from '../../pictures/views/CellThumbnail.tsx'
import { LargeImageThumbnail } from '../../pictures/views/LargeImageThumbnail.tsx'
import { Thumbnail } from '../../pictures/views/Thumbnail.tsx'
import { useStyledImage, useStyledThumbnail } from '../useStyledImage.ts'

/** Shows a photograph's thumbnail in its preset. */
export const StyledThumbnail = ({ image, place }: ComponentProps<typeof Thumbnail>) => (
  <Thumbnail image={useStyledThumbnail(image)} place={place} />
)

export const StyledCellThumbnail = ({ image, place }: ComponentProps<typeof CellThumbnail>) => (
  <CellThumbnail image={useStyledThumbnail(image)} place={place} />
)

/**
 * Uses useStyledImage where the two smaller thumbnails use useStyledThumbnail, and has no place to
 * pass on.
 */
export const StyledLargeThumbnail = ({ image }: ComponentProps<typeof LargeImageThumbnail>) => (
  <LargeImageThumbnail image={useStyledImage(image)} />
)
