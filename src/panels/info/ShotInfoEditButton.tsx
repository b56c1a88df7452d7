/*
 * Renders the small pencil beside a row of the shot details and opens the matching dialog. The
 * `edits` table decides which dialog that is and what it is told. The button is disabled until the
 * metadata of the active project has been read, and its tooltip shows the progress meanwhile.
 */
import { Pencil } from 'lucide-react'
import { useSelector } from 'react-redux'
import { selectIsActiveProjectMetadataRead } from '../../projects/select.ts'
import { selectMetadataProgress } from '../../projects/workflows/progress.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'

/**
 * The keys are the row names that can be edited, and the type of `of` is derived from them.
 * Everything except `label` is passed to the dialog.
 */
const edits = {
  filename: { type: 'rename-images', trigger: 'shot_info', label: 'systemMenu.photo.renameImages' },
  captureDate: {
    type: 'change-capture-time',
    trigger: 'shot_info_capture_date',
    selectedImage: true,
    label: 'systemMenu.photo.changeCaptureTime',
  },
  captureTime: {
    type: 'change-capture-time',
    trigger: 'shot_info_capture_time',
    selectedImage: true,
    label: 'systemMenu.photo.changeCaptureTime',
  },
} as const

/** A button that opens the dialog to edit the row's value. */
export function ShotInfoEditButton({ of: name }: { of: keyof typeof edits }) {
  const { t } = useTranslation()
  const showModal = useShowModal()
  // For `captureDate`, `dialog` is the type, the trigger and `selectedImage: true`. Taking `label`
  // out keeps the button's text away from the dialog.
  const { label, ...dialog } = edits[name]
  const isReady = useSelector(selectIsActiveProjectMetadataRead)
  return (
    <Tooltip text={!isReady && <ScanningText />} alignment="right">
      <button
        type="button"
        aria-label={t(label)}
        disabled={!isReady}
        onClick={() => showModal(dialog)}
        className="mr-1 flex size-[18px] items-center justify-center rounded-3 hover:bg-black/10 disabled:pointer-events-none disabled:opacity-30 dark:hover:bg-white/15"
      >
        <Pencil size={11} aria-hidden />
      </button>
    </Tooltip>
  )
}

/**
 * A component of its own, so that the button itself does not subscribe to the progress.
 */
function ScanningText() {
  const { t } = useTranslation()
  const { timeRemaining } = useSelector(selectMetadataProgress)
  // The time left is a text to translate first. If there is none, the message gets the word `null`
  // as a value it can test for.
  const values = { timeRemaining: timeRemaining ? (t(timeRemaining) as string) : 'null' }
  return t({ id: 'loadingState.scanningMetadata', values })
}
