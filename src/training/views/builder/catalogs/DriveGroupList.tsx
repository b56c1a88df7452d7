/*
 * Lists the catalogs in one section per drive, each with a header that selects the drive's
 * catalogs together and tiles that select a single one. Both report through the same callback,
 * which takes a list of paths, and both derive their highlight from the active paths passed in.
 * The sections follow the order of the map, and a hook watches its last key to scroll the list
 * when that key changes.
 */
import { type RefObject, useEffect, useRef } from 'react'
import { cn } from '../../../../ui/cn.ts'
import { DriveHeaderRow } from '../../../../ui/layout/DriveHeaderRow.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { Spinner } from '../../../../ui/progress/Spinner.tsx'
import type { BuilderCatalog } from '../useBuilderCatalogList.ts'
import { CatalogTile } from './CatalogTile.tsx'
import type { Explainer } from './explainer.ts'

interface DriveGroupListProps {
  /** Keyed by the name of the drive. */
  groupedCatalogs: ReadonlyMap<string, readonly BuilderCatalog[]>
  activeCatalogPaths: readonly string[]
  selectCatalogs: (paths: readonly string[]) => void
  isAllCatalogsView: boolean
  explainer: Explainer
  /** The scrolling element. */
  list: RefObject<HTMLElement | null>
}

export function DriveGroupList({
  groupedCatalogs,
  activeCatalogPaths,
  selectCatalogs,
  isAllCatalogsView,
  explainer,
  list,
}: DriveGroupListProps) {
  useFollowingNewDrives([...groupedCatalogs.keys()], list)
  // In the view of all catalogs no tile or header is highlighted, even if activeCatalogPaths still
  // holds some paths.
  const isActive = (path: string) => !isAllCatalogsView && activeCatalogPaths.includes(path)
  // A header is active when each of its catalogs is, so two active out of three leave it plain.
  // The key is also written to data-drive, where useFollowingNewDrives looks up the section to
  // scroll to.
  return [...groupedCatalogs].map(([key, catalogs]) => (
    <section key={key} data-drive={key} className="mb-4">
      <DriveGroupHeader
        driveKey={key}
        numCatalogs={catalogs.length}
        isAnyCatalogLoading={catalogs.some(({ isLoading }) => isLoading)}
        isActive={catalogs.every(({ catalogPath }) => isActive(catalogPath))}
        onClick={() => selectCatalogs(catalogs.map(({ catalogPath }) => catalogPath))}
      />
      <div className="mt-1 flex flex-col gap-px pl-3">
        {catalogs.map(catalog => (
          <CatalogTile
            key={catalog.catalogPath}
            {...{ catalog, explainer }}
            isActive={isActive(catalog.catalogPath)}
            selectCatalog={() => selectCatalogs([catalog.catalogPath])}
          />
        ))}
      </div>
    </section>
  ))
}

interface DriveGroupHeaderProps {
  driveKey: string
  numCatalogs: number
  isAnyCatalogLoading: boolean
  isActive: boolean
  onClick: () => void
}

/**
 * The spinner takes the place of the count while a catalog of the drive is still loading.
 */
const DriveGroupHeader = ({ driveKey, numCatalogs, isAnyCatalogLoading, isActive, onClick }: DriveGroupHeaderProps) => (
  <button type="button" aria-pressed={isActive} onClick={onClick} className="block w-full text-left">
    <DriveHeaderRow
      kind={driveKey === 'internal_drive' ? 'deviceDisk' : 'externalDisk'}
      title={<DriveTitle driveKey={driveKey} />}
      className={cn(
        'transition-colors hover:bg-ballBearing dark:hover:bg-white/5',
        isActive && 'border-pukeko bg-puweto dark:border-piwakawaka dark:bg-kahu',
      )}
      actions={
        isAnyCatalogLoading ? (
          <Spinner variant="circular" size={14} />
        ) : (
          <span className="text-11 text-shadyLady dark:text-tyranus">
            <Message
              id="profiles.new.builder.catalogsPanel.driveHeader.numberCatalogsDetected"
              values={{ count: numCatalogs }}
            />
          </span>
        )
      }
    />
  </button>
)

/**
 * Two reserved keys get a translated title. Another key is the drive's own name and is shown as it
 * is.
 */
export function DriveTitle({ driveKey }: { driveKey: string }) {
  if (driveKey === 'internal_drive') return <Message id="profiles.new.builder.catalogsPanel.internalDrive.title" />
  if (driveKey === 'Unknown') return <Message id="profiles.new.builder.catalogsPanel.unknownDrive.title" />
  return driveKey
}

/** Scrolls to a drive that has just been connected. It is the last in the list. */
function useFollowingNewDrives(keys: readonly string[], list: RefObject<HTMLElement | null>): void {
  const last = keys.at(-1)
  // Starts with the last key of the first render, so opening the panel doesn't scroll by itself.
  const before = useRef(last)
  useEffect(() => {
    // A lone drive needs no scrolling, and a list that was or is empty gives nothing to compare.
    // Going from internal_drive alone to internal_drive and Photos scrolls to Photos. CSS.escape
    // is needed because a drive name may hold spaces or start with a digit, which would break the
    // unquoted selector.
    if (before.current !== undefined && last !== undefined && last !== before.current && keys.length > 1)
      list.current?.querySelector(`[data-drive=${CSS.escape(last)}]`)?.scrollIntoView({ behavior: 'smooth' })
    // Set after the comparison and on each run, so that the next change is measured against the
    // latest key.
    before.current = last
  }, [last, keys.length, list])
}
