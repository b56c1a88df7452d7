import { type ReactNode, useEffect, useRef } from 'react'

/** What opens from a dialog and leaves it standing. Escape and a click beside it close this one alone. */
export function LayerOverDialog({ onClose, children }: { onClose: () => void; children: ReactNode }) {
  const layer = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const before = document.activeElement
    layer.current!.focus()
    return () => (before as HTMLElement | null)?.focus()
  }, [])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys and clicks are those of what it holds
    <div
      ref={layer}
      tabIndex={-1}
      data-hears-escape=""
      className="fixed inset-0 z-10 flex items-center justify-center bg-black/50 p-9 outline-none"
      onClick={event => event.target === event.currentTarget && onClose()}
      onKeyDown={event => event.key === 'Escape' && onClose()}
    >
      {children}
    </div>
  )
}
