/*
 * Draws the main panel for one catalog whose items cannot be listed, in the same frame the
 * selection panel uses: heading, toolbar strip and body. The body depends on `catalog.isError`
 * alone, so an error hides whatever progress the scan had reached; otherwise the scan's percentage
 * is shown.
 */
import { EmptyFolderIllustration } from '../../../../ui/icons/builderIllustrations.tsx'
import { BuilderMainPanel } from '../../../../ui/layout/columns.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { BuilderTourStep } from '../tour/builderTour.tsx'
import type { BuilderCatalog } from '../useBuilderCatalogList.ts'
import { IllustratedMessage, OnDark, ScanningIllustration } from './messages.tsx'
import { HelpButton, SelectAllButtons, ToolbarStrip } from './SelectionToolbar.tsx'
import { SelectionPanelHeading } from './StyleBuilderSelectionPanel.tsx'

/** Appears when the chosen catalog is still being read or cannot be read. */
export function CatalogStatusPanel({ catalog }: { catalog: BuilderCatalog }) {
  // Both select buttons are disabled, which is why no handlers are passed to them. The percentage
  // is rounded down, so 99.7 reads as 99 and 100 appears only once the scan reports it; without
  // scan data it reads 0.
  return (
    <BuilderMainPanel
      header={<SelectionPanelHeading activity="add" catalogPath={catalog.catalogPath} />}
      toolbar={
        <ToolbarStrip>
          <BuilderTourStep step={1} />
          <SelectAllButtons selectAllDisabled deselectAllDisabled />
          <HelpButton />
        </ToolbarStrip>
      }
    >
      {catalog.isError ? (
        <IllustratedMessage
          title={<Message id="profiles.new.builder.selectionPanel.failedToScan" />}
          illustration={<OnDark>{<EmptyFolderIllustration />}</OnDark>}
        />
      ) : (
        <IllustratedMessage
          title={
            <Message
              id="profiles.new.builder.selectionPanel.scanning"
              values={{ percentComplete: Math.floor(catalog.scan?.progressPercentage ?? 0) }}
            />
          }
          illustration={<ScanningIllustration />}
        />
      )}
    </BuilderMainPanel>
  )
}
