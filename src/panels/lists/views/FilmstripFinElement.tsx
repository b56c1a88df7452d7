/*
 * Draws a flag button that calls showEnd and appears pressed while the final page is active.
 */
import type { CSSProperties } from 'react'
import { cn } from '../../../ui/cn.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { showEnd } from '../../../viewer/moves.ts'

/** The button after the last photograph, which leads to the final page. */
export function FilmstripFinElement({ style, isActive }: { style: CSSProperties; isActive: boolean }) {
  const { t } = useTranslation()
  // The button is positioned absolutely and has no place or size of its own, so the style must
  // supply both. The negative tabIndex takes it out of the tab order, while a click still works.
  // The icon is hidden from screen readers, which get the translated label instead.
  return (
    <button
      type="button"
      tabIndex={-1}
      data-testid="filmstrip-fin-element"
      aria-label={t('mainPanel.finView.title')}
      aria-pressed={isActive}
      onClick={showEnd}
      style={style}
      className={cn(
        'absolute flex items-center justify-center border border-cinderBlock outline-none dark:border-satansHeart',
        isActive
          ? 'bg-kahu text-arcticFox'
          : 'bg-ballBearing text-shadyLady hover:bg-cinderBlock dark:bg-kahu dark:text-tyranus dark:hover:bg-gumboot',
      )}
    >
      <svg width="20" height="20" viewBox="0 0 20 20" fill="none" stroke="currentColor" aria-hidden="true">
        <path d="M4.5 18V2.5h11l-2.5 4 2.5 4h-11" />
      </svg>
    </button>
  )
}
