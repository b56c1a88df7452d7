import { type ComponentProps, createContext, useContext } from 'react'

export const DialogTitleId = createContext<string | undefined>(undefined)

/** The heading of a dialog, which also names the dialog for screen readers. */
export function DialogTitle(props: ComponentProps<'h2'>) {
  return <h2 id={useContext(DialogTitleId)} {...props} />
}

export const useIsInDialog = () => useContext(DialogTitleId) !== undefined
