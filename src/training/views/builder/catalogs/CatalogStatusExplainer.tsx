/*
 * Shows a popup that breaks down the image counts of one catalog or of the whole list. The
 * explainer's state holds an id that selects the content: the totals, or a catalog that is
 * disconnected, failed or countable. All variants share one popup frame, which handles position,
 * focus and closing, and the catalog variants share a menu item for rescanning. Hiding always goes
 * through the explainer's hide, since the open state belongs to the caller.
 */
import { type ReactNode, type RefObject, useEffect, useEffectEvent, useState } from 'react'
import { openInBrowser } from '../../../../clients/signIn/openInBrowser.ts'
import { helpArticles } from '../../../../guidance/helpLinks.tsx'
import { normalizeDisplayPath, shortenPath } from '../../../../ui/forms/displayPath.ts'
import { CloseIcon } from '../../../../ui/icons/commonIcons.tsx'
import { useEscapeKey } from '../../../../ui/keys/useEscapeKey.ts'
import { Message } from '../../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../../ui/locales/useTranslation.ts'
import { MenuItemButton } from '../../../../ui/menus/MenuItemButton.tsx'
import { MenuDivider } from '../../../../ui/menus/MenuParts.tsx'
import { Spinner } from '../../../../ui/progress/Spinner.tsx'
import { catalogIndexingManager } from '../../../catalogs/indexing.ts'
import type { BuilderCatalog, BuilderCatalogList } from '../useBuilderCatalogList.ts'
import { type Explainer, explainerPosition, TOTALS_EXPLAINER_ID } from './explainer.ts'
import { AvailableImagesIcon, UnavailableImagesIcon } from './icons.tsx'

interface CatalogStatusExplainerProps {
  catalogList: BuilderCatalogList
  explainer: Explainer
  /** The list that it belongs to. Scrolling the list closes it. */
  list: RefObject<HTMLElement | null>
}

/** Explains how many images of a catalog, or of all catalogs, can be used for training, and why the others cannot. */
export function CatalogStatusExplainer({ catalogList, explainer, list }: CatalogStatusExplainerProps) {
  const { id } = explainer.state
  // The id may be that of the totals or of a catalog that has left the list. In the latter case
  // catalog is undefined and nothing is rendered.
  const catalog = catalogList.catalogs.find(({ catalogPath }) => catalogPath === id)
  if (id === TOTALS_EXPLAINER_ID)
    return (
      <ExplainerPopup {...{ explainer, list }}>
        <TotalsExplainer catalogList={catalogList} />
      </ExplainerPopup>
    )
  // The key mounts a new popup for each catalog. The close button then takes the focus again, and
  // a rescan shown for the previous catalog does not carry over. The order of the cases matters
  // too: a catalog known only from previous training is shown as disconnected even if it also has
  // an error.
  return (
    catalog && (
      <ExplainerPopup key={catalog.catalogPath} {...{ explainer, list }}>
        {catalog.isFromPreviousTrainingOnly ? (
          <DisconnectedCatalogExplainer catalog={catalog} />
        ) : catalog.isError ? (
          <ErrorCatalogExplainer catalog={catalog} />
        ) : (
          <CatalogCountsExplainer catalog={catalog} />
        )}
      </ExplainerPopup>
    )
  )
}

/**
 * The popup has a fixed position computed while rendering, from the explainer's state and the
 * list's bottom edge. It would not follow its row, so scrolling the list or resizing the window
 * closes it.
 */
function ExplainerPopup({
  explainer,
  list,
  children,
}: Omit<CatalogStatusExplainerProps, 'catalogList'> & { children: ReactNode }) {
  const { t } = useTranslation()
  const { state, hide } = explainer
  useEscapeKey(hide)
  // Lets the listeners call the latest hide without being registered again when a render passes a
  // different function.
  const leave = useEffectEvent(hide)
  useEffect(() => {
    const { current } = list
    const close = () => leave()
    // Scroll events do not bubble from an element, so the listener must sit on the list itself.
    // Being passive, it cannot delay the scrolling.
    current?.addEventListener('scroll', close, { passive: true })
    window.addEventListener('resize', close)
    return () => {
      // Uses the element captured at the start of the effect, because list.current may already be
      // null or another element when the cleanup runs.
      current?.removeEventListener('scroll', close)
      window.removeEventListener('resize', close)
    }
  }, [list])
  return (
    <div
      role="dialog"
      aria-label={t('viewModes.projectView.shotInfo')}
      data-testid="catalog-explainer"
      style={explainerPosition(state, list.current?.getBoundingClientRect().bottom ?? 0)}
      className="fixed z-30 flex w-[400px] flex-col rounded-md bg-white pt-5 pb-2 text-13 shadow-modal dark:bg-kahu"
    >
      <button
        type="button"
        // biome-ignore lint/a11y/noAutofocus: keyboard users continue inside it
        autoFocus
        aria-label={t('sidenav.close')}
        onClick={hide}
        className="absolute top-2 right-2 rounded-sm p-1 hover:bg-ballBearing dark:hover:bg-white/10"
      >
        <CloseIcon />
      </button>
      {children}
    </div>
  )
}

/**
 * The three reasons do not overlap: each image that cannot be selected is counted under one of
 * them, so they add up to the total shown above them.
 */
interface Unavailable {
  dontMatchFiltersCount: number
  rawsInaccessibleCount: number
  uneditedCount: number
}

function CatalogCountsExplainer({ catalog }: { catalog: BuilderCatalog }) {
  const { unfilteredImageCount, fileAvailableImageCount, availableImageCount, selectedImageCount } = catalog
  // The counts narrow step by step from all images to those with reachable files, then the
  // available ones, then those that pass the filters. For 1000, 900, 700 and 600, the summary says
  // 400 unavailable: 100 without files, 200 unedited and 100 filtered out. A change to one
  // difference must keep this sum intact.
  const selectable = catalog.maxSelectableWithCurrentFilters
  return (
    <>
      <CatalogCountsSummary
        availableSummary={
          <Message
            id="profiles.new.builder.catalogsPanel.statusExplainer.selectedOfAvailable"
            autoFormatNumberValues={{}}
            values={{ selectedCount: selectedImageCount, availableCount: availableImageCount }}
          />
        }
        unavailableSummary={
          <Message
            id="profiles.new.builder.catalogsPanel.statusExplainer.unavailable"
            autoFormatNumberValues={{}}
            values={{ unavailableCount: unfilteredImageCount - selectable }}
          />
        }
        unavailableItemized={{
          dontMatchFiltersCount: availableImageCount - selectable,
          rawsInaccessibleCount: unfilteredImageCount - fileAvailableImageCount,
          uneditedCount: fileAvailableImageCount - availableImageCount,
        }}
      />
      <MenuDivider />
      <RescanCatalogMenuItem catalog={catalog} isLoading={!catalog.isReady} />
      <ShowInFinderMenuItem catalog={catalog} />
    </>
  )
}

/**
 * Splits the totals by the same differences as for a single catalog, but offers no menu, as there
 * is no single file to rescan or show.
 */
function TotalsExplainer({ catalogList }: { catalogList: BuilderCatalogList }) {
  const { totalAvailable, totalUnfiltered, totalFileAvailable, totalMaxSelectableWithCurrentFilters } = catalogList
  return (
    <CatalogCountsSummary
      availableSummary={
        <Message
          id="profiles.new.builder.catalogsPanel.statusExplainer.totalAvailable"
          autoFormatNumberValues={{}}
          values={{ availableCount: totalAvailable }}
        />
      }
      unavailableSummary={
        <Message
          id="profiles.new.builder.catalogsPanel.statusExplainer.totalUnavailable"
          autoFormatNumberValues={{}}
          values={{ unavailableCount: totalUnfiltered - totalMaxSelectableWithCurrentFilters }}
        />
      }
      unavailableItemized={{
        dontMatchFiltersCount: totalAvailable - totalMaxSelectableWithCurrentFilters,
        rawsInaccessibleCount: totalUnfiltered - totalFileAvailable,
        uneditedCount: totalFileAvailable - totalAvailable,
      }}
    />
  )
}

/**
 * Expects finished differences and does no arithmetic itself, so the caller must make sure that
 * the items add up to the summary.
 */
interface CatalogCountsSummaryProps {
  availableSummary: ReactNode
  unavailableSummary: ReactNode
  unavailableItemized: Unavailable
}

const CatalogCountsSummary = (props: CatalogCountsSummaryProps) => (
  <div className="flex flex-col gap-2 px-4 pr-9 pb-3">
    <p className="flex items-center gap-2 font-semibold">
      <AvailableImagesIcon />
      {props.availableSummary}
    </p>
    <p className="flex items-center gap-2 font-semibold">
      <UnavailableImagesIcon />
      {props.unavailableSummary}
    </p>
    <ul className="flex list-disc flex-col gap-1 pl-10">
      <Message
        id="profiles.new.builder.catalogsPanel.statusExplainer.unavailableBreakdown"
        autoFormatNumberValues={{}}
        values={{ ...props.unavailableItemized, li: listItem }}
      />
    </ul>
  </div>
)

export const listItem = (text: ReactNode) => <li>{text}</li>

/**
 * Long enough to make the spinner noticeable after a click.
 */
const RESCAN_SHOWN_MS = 350

/**
 * Offers another try for a catalog file that cannot be reached. The try shows for a moment, because it fails at once.
 */
function DisconnectedCatalogExplainer({ catalog }: { catalog: BuilderCatalog }) {
  const [isTrying, setTrying] = useState(false)
  // Clearing the timer on cleanup keeps it from firing after the popup has closed.
  useEffect(() => {
    if (!isTrying) return
    // The third argument of setTimeout is handed to the callback, so this calls setTrying(false)
    // after 350 ms.
    const timer = setTimeout(setTrying, RESCAN_SHOWN_MS, false)
    return () => clearTimeout(timer)
  }, [isTrying])
  const originalLocation = (
    <span className="break-all text-11" data-private="">
      {catalog.catalogPath}
    </span>
  )
  return (
    <>
      <div className="flex flex-col gap-2 px-4 pr-9 pb-3">
        <Message
          id="profiles.new.builder.catalogsPanel.statusExplainer.disconnected.description"
          values={{ originalLocation }}
        />
      </div>
      <MenuDivider />
      <RescanCatalogMenuItem catalog={catalog} isLoading={isTrying} onClick={() => setTrying(true)} />
    </>
  )
}

/**
 * The link to the help article appears only when helpArticles has one for catalog scans. The
 * rescan item gets no loading state here and so stays clickable.
 */
function ErrorCatalogExplainer({ catalog }: { catalog: BuilderCatalog }) {
  const { catalogScan } = helpArticles
  return (
    <>
      <div className="flex flex-col gap-2 px-4 pr-9 pb-3">
        <Message id="profiles.new.builder.catalogsPanel.statusExplainer.errorCatalogExplainer" />
      </div>
      <MenuDivider />
      <RescanCatalogMenuItem catalog={catalog} />
      {catalogScan && (
        <MenuItemButton onClick={() => openInBrowser(catalogScan)}>
          <Message id="profiles.new.builder.catalogsPanel.statusExplainer.scanFailed.menuItem.troubleshoot" />
        </MenuItemButton>
      )}
      <ShowInFinderMenuItem catalog={catalog} />
    </>
  )
}

interface RescanCatalogMenuItemProps {
  catalog: BuilderCatalog
  isLoading?: boolean
  onClick?: () => void
}

const RescanCatalogMenuItem = ({ catalog, isLoading = false, onClick }: RescanCatalogMenuItemProps) => (
  <MenuItemButton
    aria-disabled={isLoading}
    onClick={() => {
      // aria-disabled only announces the state and, unlike disabled, leaves the button focusable
      // and clickable. This check is what prevents a second rescan while one is shown as running.
      if (isLoading) return
      // The request is not awaited, so onClick runs right away and says nothing about the outcome.
      // Results reach the popup through the catalog list.
      void catalogIndexingManager.addCatalogPaths([catalog.catalogPath], { forceReindex: true })
      onClick?.()
    }}
  >
    <span className="flex items-center gap-2">
      <Message id="profiles.new.builder.catalogsPanel.statusExplainer.menuItem.rescanCatalog" />
      {isLoading && <Spinner variant="circular" size={14} />}
    </span>
  </MenuItemButton>
)

/**
 * Only the label is shortened, to fit the menu; the message carries the full, unchanged path,
 * since a shortened one could not be opened.
 */
const ShowInFinderMenuItem = ({ catalog: { catalogPath } }: { catalog: BuilderCatalog }) => (
  <MenuItemButton onClick={() => tessaryApi.messages.send('open-with-finder', catalogPath)}>
    <span className="flex min-w-0 flex-col items-start">
      <Message id="profiles.new.builder.catalogsPanel.statusExplainer.menuItem.showInFinder" />
      <span className="max-w-full truncate text-11 text-shadyLady dark:text-tyranus" data-private="">
        {shortenPath(normalizeDisplayPath(catalogPath), 55)}
      </span>
    </span>
  </MenuItemButton>
)
