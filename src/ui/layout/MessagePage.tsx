import type { ReactNode } from 'react'
import { Button } from '../buttons/Button.tsx'

interface MessagePageProps {
  title: ReactNode
  description: ReactNode
  /** The only way on. */
  action: ReactNode
  onAction: () => void
  picture: ReactNode
}

/** A whole page that says one thing. */
export function MessagePage({ title, description, action, onAction, picture }: MessagePageProps) {
  return (
    <main className="flex h-full flex-col items-center justify-center gap-6 overflow-y-auto p-8 text-center">
      <h1 className="font-light text-38">{title}</h1>
      <p className="max-w-[650px] font-medium text-14 leading-5">{description}</p>
      <Button onClick={onAction}>{action}</Button>
      {picture}
    </main>
  )
}
