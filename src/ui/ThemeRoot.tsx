import { type ComponentProps, createContext, type ReactNode, useContext } from 'react'
import { cn } from './cn.ts'
import { type Theme, useUiHost } from './host.tsx'

const LightThemeForced = createContext(false)

/** Returns the theme in which the calling view is shown. */
export function useLocalTheme(): Theme {
  const theme = useUiHost().useTheme()
  return useContext(LightThemeForced) ? 'light' : theme
}

/** Gives its content the current theme. It takes no part in the layout. */
export function ThemeRoot({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-theme={useLocalTheme()}
      className={cn('contents text-gumboot dark:text-arcticFox', className)}
      {...props}
    />
  )
}

/** Keeps its content light in any theme, with all layers that open from it. */
export function LightThemeRoot({ children }: { children: ReactNode }) {
  return (
    <LightThemeForced value={true}>
      <div data-theme="light" className="contents text-gumboot">
        {children}
      </div>
    </LightThemeForced>
  )
}
