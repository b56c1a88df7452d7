/*
 * Draws a heading row with an icon for the kind of drive, a title that is cut off when space runs
 * out, and optional actions at the end. Other div props go to the outer element, where a given
 * class name is added to the row's own.
 */
import { HardDrive, type LucideIcon, MemoryStick, Monitor } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../cn.ts'

export type DriveKind = 'deviceDisk' | 'externalDisk' | 'storageCard'

/**
 * The record type demands an icon for each kind, so a new kind won't compile without one.
 */
const icons: Record<DriveKind, LucideIcon> = {
  deviceDisk: Monitor,
  externalDisk: HardDrive,
  storageCard: MemoryStick,
}

/**
 * The div's own title is a plain string, so it makes way for one that can hold elements.
 */
interface DriveHeaderRowProps extends Omit<ComponentProps<'div'>, 'title'> {
  kind: DriveKind
  title: ReactNode
  /** Shown at the right end. */
  actions?: ReactNode
  titleClassName?: string
}

/** A heading for a place with files: this computer, a drive or a memory card. */
export function DriveHeaderRow({ kind, title, actions, titleClassName, className, ...props }: DriveHeaderRowProps) {
  const Icon = icons[kind]
  return (
    <div
      {...props}
      className={cn(
        'flex h-10 shrink-0 items-center rounded-sm border border-cinderBlock text-13 dark:border-white/10',
        className,
      )}
    >
      <span className="flex w-9 shrink-0 items-center justify-center text-shadyLady dark:text-tyranus">
        <Icon size={16} strokeWidth={1.5} aria-hidden />
      </span>
      <span className={cn('min-w-0 grow truncate font-semibold', titleClassName)}>{title}</span>
      {actions && <span className="flex shrink-0 items-center gap-2 px-2">{actions}</span>}
    </div>
  )
}
