import { Image, Layers, Medal } from 'lucide-react'
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { selectStatusBarIndices } from '../../filters/scenes.ts'
import { selectIsActiveProjectComplete } from '../../projects/select.ts'
import { cn } from '../../ui/cn.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { BlinkingStatusValue } from './BlinkingStatusValue.tsx'

export const heavier = (text: ReactNode) => <b className="font-semibold">{text}</b>

export function ImageCount() {
  const { t } = useTranslation()
  const { imageDisplayIndex, imageCount } = useSelector(selectStatusBarIndices)
  const values = { imageDisplayIndex: imageDisplayIndex ?? '', imageCount }
  return (
    <StatusItem
      icon={<Image size={12} strokeWidth={1.5} />}
      tooltip={imageDisplayIndex !== null && t({ id: 'viewer.statusBar.imageCount.tooltip', values })}
    >
      <span data-testid="active-image-position" className="whitespace-nowrap">
        <Message id="viewer.statusBar.imageCount" values={{ ...values, heavier }} />
      </span>
    </StatusItem>
  )
}

export function SceneCount() {
  const { t } = useTranslation()
  const { sceneDisplayIndex, sceneCount } = useSelector(selectStatusBarIndices)
  const values = sceneDisplayIndex !== null && { sceneDisplayIndex, sceneCount }
  const isComplete = useSelector(selectIsActiveProjectComplete)
  if (!values && isComplete) return <NothingFound icon={<Layers size={12} strokeWidth={1.5} />} />
  return (
    <StatusItem
      isMinor
      icon={<Layers size={12} strokeWidth={1.5} />}
      tooltip={
        values
          ? t({ id: 'viewer.statusBar.sceneCount.tooltip', values })
          : t('viewer.statusBar.sceneCount.tooltip.calculating')
      }
    >
      <BlinkingStatusValue isFinished={isComplete}>
        {values && <Message id="viewer.statusBar.sceneCount" values={{ ...values, heavier }} />}
      </BlinkingStatusValue>
    </StatusItem>
  )
}

export function SceneRank() {
  const { t } = useTranslation()
  const { rankDisplayIndex, sceneSize } = useSelector(selectStatusBarIndices)
  const values = rankDisplayIndex !== null && sceneSize !== null && { rankDisplayIndex, sceneSize }
  const isComplete = useSelector(selectIsActiveProjectComplete)
  if (!values && isComplete) return <NothingFound icon={<Medal size={12} strokeWidth={1.5} />} />
  return (
    <StatusItem
      isMinor
      icon={<Medal size={12} strokeWidth={1.5} />}
      tooltip={
        values
          ? t({ id: 'viewer.statusBar.assessment.tooltip', values })
          : t('viewer.statusBar.assessment.tooltip.calculating')
      }
    >
      <BlinkingStatusValue isFinished={!!values}>
        {values && <Message id="viewer.statusBar.assessment" values={{ ...values, heavier }} />}
      </BlinkingStatusValue>
    </StatusItem>
  )
}

/** Shown for a damaged photograph, which never gets a scene. */
const NothingFound = ({ icon }: Pick<StatusItemProps, 'icon'>) => (
  <StatusItem isMinor icon={icon} tooltip={null}>
    –
  </StatusItem>
)

interface StatusItemProps {
  icon: ReactNode
  tooltip: ReactNode
  /** Whether the item is hidden when the photograph's name needs the space. */
  isMinor?: boolean
  children: ReactNode
}

/** An icon with a value and a tooltip. If the tooltip is plain text, screen readers read it. */
export const StatusItem = ({ icon, tooltip, isMinor, children }: StatusItemProps) => (
  <Tooltip
    {...(typeof tooltip === 'string' && { role: 'img', 'aria-label': tooltip })}
    text={tooltip}
    orientation="above"
    data-minor={isMinor || undefined}
    className={cn('items-center gap-[6px] tabular-nums *:[svg]:shrink-0', isMinor && '@max-[560px]:hidden')}
  >
    {icon}
    {children}
  </Tooltip>
)
