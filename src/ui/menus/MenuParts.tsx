import type { ReactNode } from 'react'
import { cn } from '../cn.ts'
import { CheckIcon } from '../icons/CheckIcon.tsx'

export function MenuDivider() {
  return <div className="my-1 h-px shrink-0 bg-cinderBlock dark:bg-white/10" />
}

export function MenuSpacer({ height }: { height: number }) {
  return <div className="shrink-0" style={{ height }} />
}

interface MenuSectionHeadingProps {
  children: ReactNode
  paddingClassName?: string
}
export function MenuSectionHeading({ children, paddingClassName = 'px-4' }: MenuSectionHeadingProps) {
  return (
    <div
      className={cn(
        'pointer-events-none select-none pt-2 pb-1 font-extrabold text-9 text-shadyLady uppercase tracking-widest',
        'dark:text-tyranus',
        paddingClassName,
      )}
    >
      {children}
    </div>
  )
}

export function MenuHeading({ children }: { children: ReactNode }) {
  return (
    <div className="mx-2 my-1 rounded-sm bg-ballBearing px-2 py-2 text-16 text-gumboot dark:bg-white/10 dark:text-cinderBlock">
      {children}
    </div>
  )
}

/** Holds the tick of a chosen item, and keeps its place free in the others. */
export function MenuTickSlot({ isSelected }: { isSelected?: boolean }) {
  return (
    <span className="mr-1 inline-flex w-3 shrink-0 items-center justify-center">{isSelected && <CheckIcon />}</span>
  )
}

export function CheckedMenuLabel({ text, checked, testId }: { text: ReactNode; checked?: boolean; testId?: string }) {
  return (
    <span data-testid={testId} className="flex items-center">
      <MenuTickSlot isSelected={checked} />
      {text}
    </span>
  )
}

/** The content of a menu item with an icon. */
export function IconLabel({ icon, text, className }: { icon: ReactNode; text: ReactNode; className?: string }) {
  return (
    <span className={cn('flex items-center gap-2', className)}>
      {icon}
      {text}
    </span>
  )
}

/**
 * Returns attributes that tell screen readers whether an item is chosen: as the only one, or independently of the
 * others.
 */
export const choiceRole = (isChosen: boolean | undefined, kind: 'radio' | 'checkbox' = 'radio') =>
  isChosen === undefined ? {} : ({ role: `menuitem${kind}`, 'aria-checked': isChosen } as const)
