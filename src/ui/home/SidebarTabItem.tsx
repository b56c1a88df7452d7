import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { cn } from '../cn.ts'

interface SidebarTabItemProps {
  route: string
  active?: boolean
  icon: (state: { active: boolean }) => ReactNode
  label: ReactNode
  onClick?: () => void
}

/**
 * Switches between the home pages. It is no link, because the browser would show its address in a corner of the window.
 */
export function SidebarTabItem({ route, active = false, icon, label, onClick }: SidebarTabItemProps) {
  const navigate = useNavigate()
  return (
    <button
      type="button"
      role="tab"
      aria-selected={active}
      onClick={() => {
        onClick?.()
        void navigate(route)
      }}
      className={cn(
        'flex h-15 w-full flex-col items-center justify-center gap-[6px] border-l-2 font-bold text-12',
        'hover:bg-ballBearing hover:text-stealthBomber dark:hover:bg-white/10 dark:hover:text-white',
        active
          ? 'border-stealthBomber text-stealthBomber dark:border-white dark:text-white'
          : 'border-transparent text-shadyLady',
      )}
    >
      {icon({ active })}
      {label}
    </button>
  )
}
