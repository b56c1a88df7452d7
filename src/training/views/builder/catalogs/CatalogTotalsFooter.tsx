/*
 * Shows the totals of the catalogs below the list and lets a click open or close their
 * explanation. The numbers come ready-made from the catalog list, and the open state lives in the
 * explainer that the catalog rows share, under an id reserved for the totals. While the
 * explanation is open the tooltip is disabled, so the two don't appear together.
 */
import { useRef } from 'react'
import { cn } from '../../../../ui/cn.ts'
import { Message } from '../../../../ui/locales/Message.tsx'
import { Tooltip } from '../../../../ui/tooltips/Tooltip.tsx'
import type { BuilderCatalogList } from '../useBuilderCatalogList.ts'
import { type Explainer, TOTALS_EXPLAINER_ID } from './explainer.ts'
import { AvailableImagesIcon, UnavailableImagesIcon } from './icons.tsx'

interface CatalogTotalsFooterProps {
  catalogList: BuilderCatalogList
  explainer: Explainer
  /**
   * Drops the top border when true, because the prompt about too few images is then shown in the
   * panel too.
   */
  isInsufficientCatalogs: boolean
}

export function CatalogTotalsFooter({ catalogList, explainer, isInsufficientCatalogs }: CatalogTotalsFooterProps) {
  const footer = useRef<HTMLElement>(null)
  // Two figures for available images are in use: the tooltip shows totalAvailable, while the
  // button shows what can be selected with the current filters. They may therefore differ while
  // filters are set.
  const { totalAvailable, totalUnavailable, totalMaxSelectableWithCurrentFilters } = catalogList
  const isExplained = explainer.state.id === TOTALS_EXPLAINER_ID
  return (
    <footer
      ref={footer}
      className={cn(
        'flex shrink-0 items-start justify-between gap-2 px-4 py-3 text-12',
        !isInsufficientCatalogs && 'border-cinderBlock border-t dark:border-white/10',
      )}
    >
      <span className="font-semibold">
        <Message id="profiles.new.builder.catalogsPanel.totalInCatalogs" />
      </span>
      <Tooltip
        orientation="right"
        arrowOffset={8}
        transitionDelayClass="delay-750"
        hideOnWheel
        disabled={isExplained}
        text={
          <Message
            id="profiles.new.builder.catalogsPanel.totalInCatalogs.tooltip"
            autoFormatNumberValues={{}}
            values={{ availableCount: totalAvailable, unavailableCount: totalUnavailable }}
          />
        }
      >
        <button
          type="button"
          aria-expanded={isExplained}
          onClick={() => {
            if (isExplained) return explainer.hide()
            const { right } = footer.current!.getBoundingClientRect()
            // Measures the footer rather than the button, so the place doesn't shift with the
            // width of the numbers: a right edge at 310 gives left 318. Giving bottom instead of
            // top makes explainerPosition return these values unchanged, without checking the room
            // below.
            explainer.show({ id: TOTALS_EXPLAINER_ID, left: right + 8, bottom: 4 })
          }}
          className="flex flex-col items-end gap-1 rounded-sm px-1 hover:bg-ballBearing dark:hover:bg-white/10"
        >
          <span className="flex items-center gap-2 text-shadyLady dark:text-tyranus">
            <Message
              id="profiles.new.builder.catalogsPanel.totalUnavailable"
              autoFormatNumberValues={{}}
              values={{ unavailableCount: totalUnavailable }}
            />
            <UnavailableImagesIcon />
          </span>
          <span className="flex items-center gap-2">
            <Message
              id="profiles.new.builder.catalogsPanel.totalAvailable"
              autoFormatNumberValues={{}}
              values={{ availableCount: totalMaxSelectableWithCurrentFilters }}
            />
            <AvailableImagesIcon />
          </span>
        </button>
      </Tooltip>
    </footer>
  )
}
