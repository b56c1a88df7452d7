/*
 * Provides the common parts of dialogs: a padded frame with title, body and actions, and a title
 * bar for dialogs with a layout of their own. Both draw the title with `DialogTitle`, which gives
 * the heading the id that names the dialog for screen readers, and both share one close button.
 * The frame only calls the `onClose` it is given, while the title bar can hide the dialog itself.
 */
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '../cn.ts'
import { useTranslation } from '../locales/useTranslation.ts'
import { DialogTitle } from './DialogTitle.tsx'
import { useHideModal } from './useModal.ts'

interface ModalShellProps {
  title?: ReactNode
  children?: ReactNode
  actions?: ReactNode
  /** Shown at the other end of the row of actions. */
  footerStart?: ReactNode
  /** Without this, there is no close button. */
  onClose?: () => void
  /**
   * In pixels, 650 by default. A narrower surrounding still shrinks the frame, because of
   * `max-w-full`.
   */
  width?: number
  className?: string
  testId?: string
}

/** The frame of most dialogs: title, body and actions. */
export function ModalShell(props: ModalShellProps) {
  const { title, children, actions, footerStart, onClose, width = 650, className, testId } = props
  // Title, body and actions lie in one scrolling box, so the actions move along with long content.
  // Their row disappears when both `actions` and `footerStart` are empty; otherwise `mr-auto`
  // pushes `footerStart` to the left and the actions stay on the right.
  return (
    <div
      data-testid={testId}
      style={{ width }}
      className={cn(
        'relative max-w-full overflow-y-auto rounded-sm bg-white p-[60px] text-gumboot dark:bg-kahu dark:text-arcticFox',
        className,
      )}
    >
      {onClose && <ModalCloseButton onClick={onClose} className="absolute top-4 right-4" />}
      {title && <DialogTitle className="mb-4 font-light text-26 leading-tight">{title}</DialogTitle>}
      <div className="font-medium text-14 leading-[21px] tracking-[-0.01em]">{children}</div>
      {(actions || footerStart) && (
        <div className="mt-10 flex items-center justify-end gap-3">
          {footerStart && <div className="mr-auto">{footerStart}</div>}
          {actions}
        </div>
      )}
    </div>
  )
}

interface ModalHeaderProps {
  title: ReactNode
  className?: string
  icon?: ReactNode
  noBorder?: boolean
  /** Without this, the close button closes the dialog. */
  onClose?: () => void
}

/** A title bar, for dialogs that fill their frame themselves. */
export function ModalHeader({ title, className, icon, noBorder, onClose }: ModalHeaderProps) {
  // Only the fallback. A given `onClose` replaces it, and the dialog then stays open until that
  // callback has it hidden.
  const hideModal = useHideModal()
  // The side padding keeps the title clear of the close button. With Tailwind's default spacing,
  // the button reaches 12 + 32 = 44 pixels in from the right, and the padding is 48.
  return (
    <header
      className={cn(
        'relative flex h-13 shrink-0 items-center justify-center gap-2 rounded-t-sm bg-caspar px-12 dark:bg-tui',
        !noBorder && 'border-mankey border-b dark:border-white/10',
        className,
      )}
    >
      {icon}
      <DialogTitle className="-translate-y-px font-light text-19">{title}</DialogTitle>
      <ModalCloseButton onClick={onClose ?? hideModal} className="absolute right-3" />
    </header>
  )
}

interface ModalCloseButtonProps {
  onClick: () => void
  className?: string
  testId?: string
}
export function ModalCloseButton({ onClick, className, testId = 'modal-close-button' }: ModalCloseButtonProps) {
  const { t } = useTranslation()
  // `type="button"` keeps a click from submitting a form around it. The icon has no text, so the
  // label is what screen readers announce.
  return (
    <button
      type="button"
      data-testid={testId}
      data-closes-dialog
      aria-label={t('sidenav.close')}
      onClick={onClick}
      className={cn(
        'flex size-8 items-center justify-center text-shadyLady transition-color hover:text-gumboot',
        'dark:text-tyranus dark:hover:text-arcticFox',
        className,
      )}
    >
      <X size={18} strokeWidth={1.5} />
    </button>
  )
}
