import { type ComponentProps, createContext, type ReactNode, useContext } from 'react'
import { cn } from './cn.ts'
import { type Theme, useUiHost } from './host.tsx'

const LightThemeForced = createContext(false)

/** The theme at this place. */
export function useThemeHere(): Theme {
  const theme = useUiHost().useTheme()
  return useContext(LightThemeForced) ? 'light' : theme
}

/** Gives its content the theme in force. Takes no part in the layout. */
export function ThemeRoot({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-theme={useThemeHere()}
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
