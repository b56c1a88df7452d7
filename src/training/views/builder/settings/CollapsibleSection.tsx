import { ChevronDown, ChevronUp } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'

interface CollapsibleSectionProps {
  summary: ReactNode
  /** Without this, the section keeps its own state and starts closed. */
  open?: boolean
  onToggle?: (open: boolean) => void
  children: ReactNode
}

/** A section that opens and closes only with a click on its heading. */
export function CollapsibleSection({ summary, open, onToggle, children }: CollapsibleSectionProps) {
  const [own, setOwn] = useState(false)
  const isOpen = open ?? own
  const contentId = useId()
  const Chevron = isOpen ? ChevronUp : ChevronDown
  return (
    <section className="border-cinderBlock border-b dark:border-white/10">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={contentId}
        onClick={() => {
          setOwn(!isOpen)
          onToggle?.(!isOpen)
        }}
        className="flex h-11 w-full items-center justify-between px-6 -outline-offset-2"
      >
        <span className="font-semibold text-13">{summary}</span>
        <Chevron size={16} strokeWidth={1.5} aria-hidden />
      </button>
      {isOpen && (
        <div id={contentId} className="px-6 pb-5">
          {children}
        </div>
      )}
    </section>
  )
}
