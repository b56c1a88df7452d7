import { Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import type { ShotInfoName } from './model/shotInfo.ts'
import { ShotInfoEditButton } from './ShotInfoEditButton.tsx'

interface ShotInfoRowProps {
  name?: ShotInfoName | 'filename' | 'folder'
  /** Else that of a long text is the text itself. */
  tooltip?: string
  /** Where it can be changed. */
  onEdit?: () => void
  children: ReactNode
}
const LONG = 21

export function ShotInfoRow({ name, tooltip, onEdit, children }: ShotInfoRowProps) {
  const { t } = useTranslation()
  const isLong = typeof children === 'string' && children.length > LONG
  return (
    <div className="group flex gap-2 px-2 py-[3px] leading-[18px]">
      <dt className="w-[37%] shrink-0 text-right text-11 text-shadyLady dark:text-tyranus">
        {name && <Message id={`infoPanel.shotInfo.${name}`} />}
      </dt>
      <dd className="flex min-w-0">
        {(name === 'filename' || name === 'captureDate' || name === 'captureTime') && <ShotInfoEditButton of={name} />}
        <Tooltip text={tooltip ?? (isLong && children)} alignment="right" className="max-w-full">
          <span className="min-w-0 break-words">{children}</span>
        </Tooltip>
      </dd>
      {onEdit && (
        <button
          type="button"
          aria-label={t('infoPanel.shotInfo.edit')}
          onClick={onEdit}
          className="ml-auto shrink-0 text-shadyLady opacity-0 hover:text-stealthBomber focus-visible:opacity-100 group-hover:opacity-100 dark:text-tyranus dark:hover:text-arcticFox"
        >
          <Pencil size={12} aria-hidden />
        </button>
      )}
    </div>
  )
}
