import { Files } from 'lucide-react'
import type { FileTransfer } from '../../images/viewer.ts'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'

interface FileTransferSpinnerProps {
  transferType: NonNullable<FileTransfer['transferType']>
  spinnerClassName?: string
  className?: string
}

/** Shows that files are being copied or moved, even while other content is visible. */
export function FileTransferSpinner(props: FileTransferSpinnerProps) {
  const { transferType, spinnerClassName = 'spinner-face', className } = props
  const { t } = useTranslation()
  const text = t({ id: 'loadingState.fileTransfer', values: { operation: transferType } })
  return (
    <Tooltip text={text} orientation="left" className={className}>
      <div role="status" aria-label={text} className="relative grid size-[50px] place-items-center">
        <Files width={23} height={29} strokeWidth={1} aria-hidden />
        <span className={cn('absolute', spinnerClassName)} />
      </div>
    </Tooltip>
  )
}
