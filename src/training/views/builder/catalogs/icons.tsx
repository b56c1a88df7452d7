import { BookImage, BookX, Grid3x3, ImageIcon, ImageOff } from 'lucide-react'

const small = { size: 16, strokeWidth: 1.5, 'aria-hidden': true, className: 'shrink-0' } as const

export const CatalogFileIcon = () => <BookImage {...small} />
/** Marks a catalog that was used for training and is not connected now. */
export const DisconnectedCatalogIcon = () => <BookX {...small} />
export const AllCatalogsIcon = () => <Grid3x3 {...small} />
export const AvailableImagesIcon = () => <ImageIcon {...small} size={14} />
export const UnavailableImagesIcon = () => <ImageOff {...small} size={14} />
