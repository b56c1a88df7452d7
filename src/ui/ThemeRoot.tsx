import { type ComponentProps, createContext, type ReactNode, useContext } from 'react'
import { cn } from './cn.ts'
import { useUiHost } from './host.tsx'

const LightThemeForced = createContext(false)

/** Gives its content the theme in force. Takes no part in the layout. */
export function ThemeRoot({ className, ...props }: ComponentProps<'div'>) {
  const theme = useUiHost().useTheme()
  const forced = useContext(LightThemeForced)
  return (
    <div
      data-theme={forced ? 'light' : theme}
      className={cn('contents text-gumboot dark:text-arcticFox', className)}
      {...props}
    />
  )
}

/** For views that stay light in any theme, with all the layers that open from them. */
export function LightThemeRoot({ children }: { children: ReactNode }) {
  return (
    <LightThemeForced value={true}>
      <div data-theme="light" className="contents text-gumboot">
        {children}
      </div>
    </LightThemeForced>
  )
}
