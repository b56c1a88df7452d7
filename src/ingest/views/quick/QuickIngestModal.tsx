/*
 * Lays out the dialog with the sessions beside the destination, and at most one layer over both.
 * useQuickIngest holds the choices and starts the copying, and both panels get its whole result as
 * one object. The setter of the layer is also the hook's callback for missing space, so a start
 * that fails for lack of room puts its notice over this dialog and the choices stay as they were.
 */
import { useState } from 'react'
import type { MissingSpace } from '../../../../platform/engine/contract.ts'
import { helpArticles } from '../../../guidance/helpLinks.tsx'
import { HelpArticleButton } from '../../../ui/buttons/HelpArticleButton.tsx'
import { useFormEnterKey } from '../../../ui/keys/useFormEnterKey.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ConfirmationModal } from '../../../ui/modal/ConfirmationModal.tsx'
import { LayerOverDialog } from '../../../ui/modal/LayerOverDialog.tsx'
import { ModalHeader } from '../../../ui/modal/ModalShell.tsx'
import { FilenameFormulaModal } from '../formula/FilenameFormulaModal.tsx'
import { insufficientSpaceNotice } from '../InsufficientSpaceDetails.tsx'
import { QuickIngestDestinationPanel } from './QuickIngestDestinationPanel.tsx'
import { SessionList } from './SessionList.tsx'
import { useQuickIngest } from './useQuickIngest.ts'

interface QuickIngestModalProps {
  mountPoint: string
  entrypoint: string
}

/** Copies the latest photographs on a card with one click. */
export function QuickIngestModal({ mountPoint, entrypoint }: QuickIngestModalProps) {
  const { t } = useTranslation()
  // Null is no layer, 'formula' is the filename formula, and an object is the missing space to
  // report. Sharing one value keeps the two from being open together.
  const [layer, setLayer] = useState<'formula' | MissingSpace | null>(null)
  const ingest = useQuickIngest(mountPoint, entrypoint, setLayer)
  const { events, start } = ingest
  // The second argument is false while a layer is open, because Enter then belongs to the layer
  // and must not start copying beneath it.
  useFormEnterKey(() => void start(), !layer)

  // Both layers close through here, whichever way they are dismissed. Only the formula has a
  // closing event, to match the one sent when it was shown.
  function closeLayer() {
    if (layer === 'formula') events.formulaClosed()
    setLayer(null)
  }
  return (
    <div
      data-testid="quick-ingest-modal"
      className="flex h-[620px] max-h-full w-[1040px] max-w-full flex-col rounded-sm bg-white dark:bg-kahu"
    >
      <ModalHeader
        title={t('quickIngest.promptModal.title')}
        icon={helpArticles.cardIngest && <HelpArticleButton url={helpArticles.cardIngest} />}
      />
      <div className="flex min-h-0 grow">
        <SessionList
          ingest={ingest}
          onShowFormula={() => {
            events.formulaShown()
            setLayer('formula')
          }}
        />
        <QuickIngestDestinationPanel ingest={ingest} />
      </div>
      {layer && (
        <LayerOverDialog onClose={closeLayer}>
          {layer === 'formula' ? (
            <FilenameFormulaModal closeLayer={closeLayer} />
          ) : (
            <ConfirmationModal
              {...insufficientSpaceNotice(layer)}
              disableAutoHide
              onConfirm={closeLayer}
              onClose={closeLayer}
            />
          )}
        </LayerOverDialog>
      )}
    </div>
  )
}
