/*
 * Builds the main step of the shipping form as a row of columns, choosing them from the form state
 * that useShipForm supplies. Shipping to 'other' drops the image and transfer sections and the
 * issue list, and adds a column of its own; the edit column depends on data.shouldShowEdit alone.
 * The issues are worked out once per render and handed to both the list and the submit bar, so the
 * two agree. Confirming and previewing are left to the caller through callbacks.
 */
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { helpArticles } from '../../../guidance/helpLinks.tsx'
import { PromptBubble } from '../../../guidance/views/PromptBubble.tsx'
import { selectActiveProjectId } from '../../../projects/select.ts'
import { HelpArticleButton } from '../../../ui/buttons/HelpArticleButton.tsx'
import { cn } from '../../../ui/cn.ts'
import { FormSection } from '../../../ui/forms/formParts.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ModalHeader } from '../../../ui/modal/ModalShell.tsx'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { projectsLastShipTimestamp } from '../../remembered.ts'
import { ImagesSection } from './ImagesSection.tsx'
import { OtherProgramSection } from './OtherProgram.tsx'
import { type ListPosition, ShipEditSection } from './ShipEditSection.tsx'
import { ShipIssueList, useShipIssues } from './ShipIssues.tsx'
import { ShipProgramSection } from './ShipProgramSection.tsx'
import { ShipSubmitBar } from './ShipSubmitBar.tsx'
import { ShipTransferSection } from './ShipTransferSection.tsx'
import { useShipForm } from './useShipForm.ts'

interface ShipConfigureStepProps {
  onConfirm: () => void
  /** Opens the preview of a style. */
  onPreview: (styleId: string) => void
  /**
   * Owned by the caller, because the style list writes it just before a preview opens and reads it
   * on its next mount. Null means that there is no position to return to.
   */
  listPosition: { current: ListPosition | null }
}

/** Chooses what is shipped, where to, and how it is edited on the way. */
export function ShipConfigureStep({ onConfirm, ...editSection }: ShipConfigureStepProps) {
  const { values, data } = useShipForm()
  // Still computed for 'other', where the list is hidden, because the submit bar receives them in
  // both cases.
  const issues = useShipIssues()
  const isOther = values.program.shipTo === 'other'
  return (
    <>
      <ShipModalHeader />
      <div className="relative flex min-h-0 divide-x divide-ballBearing overflow-hidden dark:divide-white/10">
        {/* keeps the form this high if there is room after the notices and the button */}
        <div className={cn('w-0', data.shouldShowEdit ? 'h-[432px]' : isOther ? 'h-[320px]' : 'h-[300px]')} />
        {!isOther && (
          <Column>
            <ImagesSection />
          </Column>
        )}
        <Column>
          <FormSection>
            <ShipProgramSection />
          </FormSection>
          {!isOther && (
            <>
              <div className="h-px bg-ballBearing dark:bg-white/10" />
              <FormSection>
                <ShipTransferSection />
              </FormSection>
            </>
          )}
        </Column>
        {isOther && (
          <Column>
            <OtherProgramSection />
          </Column>
        )}
        {data.shouldShowEdit && (
          <Column
            hasList
            beside={
              <PromptBubble
                hideIconButton
                promptType="create-style-or-use-ours"
                orientation="left"
                alignment="end" // covers nothing that has to be clicked
                offset={-5}
              />
            }
          >
            <ShipEditSection {...editSection} />
          </Column>
        )}
      </div>
      {!isOther && <ShipIssueList issues={issues} />}
      <ShipSubmitBar issues={issues} onConfirm={onConfirm} />
    </>
  )
}

interface ColumnProps {
  children: ReactNode
  beside?: ReactNode
  /** Lets only the column's list scroll, while the part above it stays, if there is room for both. */
  hasList?: boolean
}
/**
 * The zero basis gives the columns equal widths whatever they contain. `beside` stays outside the
 * scrolling box, which would otherwise clip it. With hasList, the direct children become flex
 * columns that may shrink below their content, so a list inside them can scroll by itself.
 */
const Column = ({ children, beside, hasList }: ColumnProps) => (
  <div className="relative flex min-w-0 flex-1 basis-0">
    <div className={cn('min-w-0 grow overflow-y-auto', hasList && 'flex flex-col *:flex *:min-h-0 *:flex-col')}>
      {children}
    </div>
    {beside}
  </div>
)

/** For this long after a shipment, the photographer may still find that something went wrong. */
const RECENTLY_S = 3600

function ShipModalHeader() {
  const { t } = useTranslation()
  const projectId = useSelector(selectActiveProjectId)
  // Falls back to 0 without an active project or an earlier shipment. The age is then far above
  // RECENTLY_S, so the button does not ping. Both times are in seconds: a shipment 3599 seconds
  // ago pings, one 3600 seconds ago does not. No timer runs here, so the ping is reconsidered when
  // the header renders again.
  const lastShip = projectsLastShipTimestamp.get()[projectId ?? ''] ?? 0
  return (
    <ModalHeader
      title={t('ship.shipModal.header.title')}
      icon={
        helpArticles.lightroomTrouble && (
          <Tooltip
            text={t('ship.shipModal.header.tooltip')}
            orientation="above"
            hideOnClick
            className="absolute left-4"
          >
            <HelpArticleButton url={helpArticles.lightroomTrouble} ping={Date.now() / 1000 - lastShip < RECENTLY_S} />
          </Tooltip>
        )
      }
    />
  )
}
