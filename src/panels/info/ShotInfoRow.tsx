/*
 * Lays out one line of the info panel, with a label on the left and a value on the right.
 * `ShotInfoRow` adds the edit button and the tooltip, while `InfoRow` is the bare layout that the
 * assessments share.
 */
import type { ReactNode } from 'react'
import { Message } from '../../ui/locales/Message.tsx'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import type { ShotInfoName } from './model/shotInfo.ts'
import { ShotInfoEditButton } from './ShotInfoEditButton.tsx'

interface ShotInfoRowProps {
  /**
   * Without a name, the label column stays empty but keeps its width.
   */
  name?: ShotInfoName | 'filename' | 'folder'
  /** Defaults to the text itself if it is long. */
  tooltip?: string
  children: ReactNode
}
const LONG = 21

export function ShotInfoRow({ name, tooltip, children }: ShotInfoRowProps) {
  // Only plain text is measured: 22 characters get a tooltip, 21 do not. Elements need an explicit
  // `tooltip`.
  const isLong = typeof children === 'string' && children.length > LONG
  return (
    <InfoRow label={name && <Message id={`infoPanel.shotInfo.${name}`} />}>
      {(name === 'filename' || name === 'captureDate' || name === 'captureTime') && <ShotInfoEditButton of={name} />}
      <Tooltip text={tooltip ?? (isLong && children)} alignment="right" className="min-w-0 max-w-full">
        <span className="min-w-0 break-words">{children}</span>
      </Tooltip>
    </InfoRow>
  )
}

export const InfoRow = ({ label, children }: { label: ReactNode; children: ReactNode }) => (
  <div className="flex gap-2 px-1 py-[3px] leading-[18px]">
    <dt className="w-[37%] shrink-0 text-right text-11 text-shadyLady dark:text-tyranus">{label}</dt>
    <dd className="flex min-w-0">{children}</dd>
  </div>
)
