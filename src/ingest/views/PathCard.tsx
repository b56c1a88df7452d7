/*
 * Shows a folder's path in a bordered card, with a button to remove it if the caller passes a
 * handler. The card keeps no state, so taking the folder away is up to that handler.
 */
import { Folder, X } from 'lucide-react'
import { cn } from '../../ui/cn.ts'
import { ShortenedPath } from '../../ui/forms/ShortenedPath.tsx'

/** "stacked" cards are placed below each other. */
const cardLayoutVariants = {
  stacked: { card: 'mb-2 py-2', crossSize: 16 },
  fixedHeight: { card: 'h-10', crossSize: 12 },
}

interface PathCardProps {
  path: string
  /**
   * The accepted names are the keys of the layout table, so a new entry there becomes a valid
   * variant without a change here.
   */
  variant?: keyof typeof cardLayoutVariants
  /**
   * Read aloud for the button, which has only an icon. It has no effect without a handler.
   */
  removeLabel: string
  /** Without this, the folder cannot be removed. */
  onRemove?: () => void
}

export function PathCard({ path, variant = 'stacked', removeLabel, onRemove }: PathCardProps) {
  const { card, crossSize } = cardLayoutVariants[variant]
  return (
    <div
      className={cn(
        'flex items-center justify-between gap-2 rounded-3 border border-cinderBlock px-3 dark:border-tyranus',
        card,
      )}
    >
      <ShortenedPath path={path} icon={<Folder size={14} strokeWidth={1.5} />} layout="compact" />
      {onRemove && (
        <button
          type="button"
          aria-label={removeLabel}
          onClick={onRemove}
          className="flex size-6 items-center justify-center text-shadyLady hover:text-stealthBomber dark:text-tyranus dark:hover:text-arcticFox"
        >
          <X size={crossSize} strokeWidth={1.5} />
        </button>
      )}
    </div>
  )
}
