/*
 * Puts together the left panel of the builder: a scrolling list of catalogs by drive, then a
 * prompt, a section for other locations and the totals, which stay in view below it. The panel
 * owns the one explainer that tiles and footer open and close and that CatalogStatusExplainer
 * receives to show. Selection and the choice of view belong to the parent and pass through as
 * props and callbacks. The scrolling element is shared by ref, as the drive list needs it to
 * scroll to a section.
 */
import { useMemo, useRef, useState } from 'react'
import { starterProfileMinImages } from '../../../../styles/remembered.ts'
import { Button } from '../../../../ui/buttons/Button.tsx'
import { cn } from '../../../../ui/cn.ts'
import { BuilderSidePanel, PanelHeading } from '../../../../ui/layout/columns.tsx'
import { SectionLabel } from '../../../../ui/layout/sections.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { useMountedDrives } from '../../../catalogs/mountedDrives.ts'
import { groupCatalogsByDrive } from '../../../model/driveGroups.ts'
import type { BuilderActivity } from '../tabMemory.ts'
import type { BuilderCatalogList } from '../useBuilderCatalogList.ts'
import { CatalogStatusExplainer } from './CatalogStatusExplainer.tsx'
import { CatalogCount } from './CatalogTile.tsx'
import { CatalogTotalsFooter } from './CatalogTotalsFooter.tsx'
import { DriveGroupList } from './DriveGroupList.tsx'
import type { Explainer, ExplainerState } from './explainer.ts'
import { InsufficientCatalogsPrompt } from './InsufficientCatalogsPrompt.tsx'
import { AllCatalogsIcon } from './icons.tsx'

interface StyleBuilderCatalogsPanelProps {
  catalogList: BuilderCatalogList
  activeCatalogPaths: readonly string[]
  selectCatalogs: (paths: readonly string[]) => void
  manuallyAddCatalogs: () => void
  isAllCatalogsView: boolean
  setIsAllCatalogsView: () => void
  /**
   * Picks the heading's message, and the value add also brings in the section for other locations.
   */
  activity: BuilderActivity
}

/** Lists the photographer's catalogs by drive. */
export function StyleBuilderCatalogsPanel(props: StyleBuilderCatalogsPanelProps) {
  const { catalogList, activeCatalogPaths, selectCatalogs, manuallyAddCatalogs, isAllCatalogsView, activity } = props
  const { catalogs, totalAvailable, isAnyCatalogLoading } = catalogList
  const list = useRef<HTMLDivElement>(null)
  // A null id means that nothing is explained. Holding a single state for the panel is what limits
  // it to one explanation at a time.
  const [state, show] = useState<ExplainerState>({ id: null })
  // The object changes with the state, so its users render again when an explanation opens, moves
  // or closes. hide replaces the whole state, which drops the old position along with the id.
  const explainer: Explainer = useMemo(() => ({ state, show, hide: () => show({ id: null }) }), [state])
  const drives = useMountedDrives()
  // Grouped again when the mounted drives change, even if the catalogs stay the same.
  const groups = useMemo(() => groupCatalogsByDrive(catalogs, drives), [catalogs, drives])
  // Waits until no catalog is loading, since the total is still growing until then and the prompt
  // would appear too early. It compares totalAvailable, not the filtered figure, so narrowing the
  // filters doesn't raise the prompt. With a minimum of 100, a total of 99 shows it and 100 does
  // not.
  const isInsufficient = totalAvailable < starterProfileMinImages.get() && !isAnyCatalogLoading
  return (
    <BuilderSidePanel
      position="left"
      className="w-[272px] md:w-[310px] min-[1440px]:w-[360px]"
      header={<PanelHeading message={<Message id={`profiles.new.builder.catalogsPanel.heading.${activity}`} />} />}
    >
      <div ref={list} data-testid="builder-catalogs" className="min-h-0 grow overflow-y-auto px-4 pb-4">
        <AllCatalogsRow {...{ isAllCatalogsView, catalogList }} setIsAllCatalogsView={props.setIsAllCatalogsView} />
        <DriveGroupList
          groupedCatalogs={groups}
          {...{ activeCatalogPaths, selectCatalogs, isAllCatalogsView, explainer, list }}
        />
      </div>
      {isInsufficient && <InsufficientCatalogsPrompt manuallyAddCatalogs={manuallyAddCatalogs} />}
      {activity === 'add' && <OtherLocationsSection manuallyAddCatalogs={manuallyAddCatalogs} />}
      <CatalogTotalsFooter {...{ catalogList, explainer }} isInsufficientCatalogs={isInsufficient} />
      <CatalogStatusExplainer {...{ catalogList, explainer, list }} />
    </BuilderSidePanel>
  )
}

/**
 * Taken from the panel's props so that the types of the row can't drift from them.
 */
type AllCatalogsRowProps = Pick<
  StyleBuilderCatalogsPanelProps,
  'isAllCatalogsView' | 'setIsAllCatalogsView' | 'catalogList'
>

/**
 * Shows totals over all catalogs, in the same form as the count on a single tile. The available
 * figure is the one that follows the current filters.
 */
function AllCatalogsRow({ isAllCatalogsView, setIsAllCatalogsView, catalogList }: AllCatalogsRowProps) {
  return (
    <button
      type="button"
      aria-pressed={isAllCatalogsView}
      onClick={setIsAllCatalogsView}
      className={cn(
        rowStyle,
        isAllCatalogsView && activeRowStyle,
        'mb-4 border border-cinderBlock dark:border-white/10',
      )}
    >
      <AllCatalogsIcon />
      <span className="min-w-0 grow truncate text-left font-semibold">
        <Message id="profiles.new.builder.catalogsPanel.allCatalogs" />
      </span>
      <CatalogCount selected={catalogList.totalSelected} available={catalogList.totalMaxSelectableWithCurrentFilters} />
    </button>
  )
}

const rowStyle =
  'flex h-10 w-full items-center gap-2 rounded-sm px-3 text-13 transition-bg hover:bg-ballBearing dark:hover:bg-white/5'
/**
 * Repeats the active colours for hover, because rowStyle brings a hover background of its own that
 * would otherwise show on an active row.
 */
const activeRowStyle = 'bg-puweto hover:bg-puweto dark:bg-kahu dark:hover:bg-kahu'

/** A click anywhere on the row lets the photographer choose files. */
function OtherLocationsSection({ manuallyAddCatalogs }: { manuallyAddCatalogs: () => void }) {
  // The button has no handler of its own. Its click, including one made with the keyboard, bubbles
  // up to the row, which calls manuallyAddCatalogs. A second handler on the button would make the
  // call happen twice.
  return (
    <section className="shrink-0 border-cinderBlock border-t px-4 pt-3 pb-4 dark:border-white/10">
      <SectionLabel>
        <Message id="profiles.new.builder.catalogsPanel.otherLocations.title" />
      </SectionLabel>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: its button handles the keys */}
      <div
        onClick={manuallyAddCatalogs}
        className="flex h-10 items-center justify-between gap-2 rounded-sm border border-cinderBlock pr-1 pl-3 text-13 dark:border-white/10"
      >
        <span className="truncate">
          <Message id="profiles.new.builder.catalogsPanel.otherLocations.manuallyAddCatalog.instruction" />
        </span>
        <Button variant="secondary" compact>
          <Message id="profiles.new.builder.catalogsPanel.manuallyAddCatalog.button" />
        </Button>
      </div>
    </section>
  )
}
