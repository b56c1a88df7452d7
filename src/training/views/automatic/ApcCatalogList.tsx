/*
 * Draws a scrolling box with one row per catalog, giving its file name, drive and number of
 * images. The catalogs are grouped by drive, flattened and reversed before they are shown. A
 * closing row with a help link is there even when the list is empty. While loading, an
 * illustration takes the place of the box.
 */
import { useMemo } from 'react'
import { HelpLink, helpArticles } from '../../../guidance/helpLinks.tsx'
import { AnalyzingIllustration } from '../../../ui/icons/builderIllustrations.tsx'
import { InfoIcon } from '../../../ui/icons/commonIcons.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { useMountedDrives } from '../../catalogs/mountedDrives.ts'
import type { PresetType } from '../../events.ts'
import type { CatalogListEntry } from '../../model/catalogList.ts'
import { groupCatalogsByDrive } from '../../model/driveGroups.ts'
import { countForTypes } from '../../model/sufficiency.ts'
import { DriveTitle } from '../builder/catalogs/DriveGroupList.tsx'
import { CatalogFileIcon } from '../builder/catalogs/icons.tsx'
import { CustomScrollbar } from './CustomScrollbar.tsx'

interface ApcCatalogListProps {
  catalogs: readonly CatalogListEntry[]
  isLoading: boolean
  /**
   * Decides which images `countForTypes` counts for the number shown in a row.
   */
  presetTypes?: readonly PresetType[]
}

/** Lists the catalogs found so far, the latest first. */
export function ApcCatalogList({ catalogs, isLoading, presetTypes }: ApcCatalogListProps) {
  const { formatNumber } = useTranslation()
  const drives = useMountedDrives()
  // Reversing after flattening turns round both the drives and the catalogs within each: drive A
  // with 1 and 2, then drive B with 3, is shown as 3, 2, 1. `flatMap` has made a new array by
  // then, so `reverse` leaves the `catalogs` prop as it was. The work is repeated only when
  // `catalogs` or `drives` is a different object.
  const rows = useMemo(
    () =>
      [...groupCatalogsByDrive(catalogs, drives)]
        .flatMap(([drive, those]) => those.map(catalog => ({ drive, catalog })))
        .reverse(),
    [catalogs, drives],
  )
  // This return must stay below the hooks, because React needs them to run in the same order on
  // each render. The placeholder is as high as the list, so the page does not jump when the list
  // arrives.
  if (isLoading)
    return (
      <div className="flex h-[182px] items-center justify-center">
        <AnalyzingIllustration />
      </div>
    )
  // Inside the border, 180 pixels hold four and a half rows of 40 pixels, and the half row shows
  // that the list scrolls on.
  return (
    <div className="mx-auto mb-10 h-[182px] w-[640px] max-w-[90%] border border-arcticFox/30 text-left text-13">
      <CustomScrollbar lightThumb>
        {rows.map(({ drive, catalog }) => (
          <div key={catalog.catalogPath} className="flex h-10 items-center gap-2 px-4 odd:bg-white/5">
            <CatalogFileIcon />
            <span className="min-w-0 grow truncate" data-private="">
              {tessaryApi.fileHelper.path.parse(catalog.catalogPath).base}
            </span>
            <span className="shrink-0 opacity-70">
              <Message
                id="profiles.new.automatic.progressStep.analyzing.catalogDescription"
                values={{
                  driveName: <DriveTitle driveKey={drive} />,
                  imageCountDisplay: formatNumber(
                    countForTypes(presetTypes, catalog.availableImageCount, catalog.availableImageCountBw),
                  ),
                  imageCount: catalog.availableImageCount,
                }}
              />
            </span>
          </div>
        ))}
        <div className="flex h-10 items-center gap-2 px-4 odd:bg-white/5">
          <InfoIcon />
          <Message
            id="profiles.new.automatic.progressStep.analyzing.missingCatalogs"
            values={{ link: text => <HelpLink href={helpArticles.missingCatalogs}>{text}</HelpLink> }}
          />
        </div>
      </CustomScrollbar>
    </div>
  )
}
