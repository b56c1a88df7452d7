/*
 * Gives the gallery its page layout: a Section sets a heading above its content, and a Sample sets
 * a label beside its controls.
 */
import type { ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'

export function Section({ title, children }: { title: string; children: ReactNode }) {
  // With content-visibility the browser can skip drawing sections that are scrolled out of view.
  return (
    <section className="flex flex-col gap-6 border-cinderBlock border-t py-8 [content-visibility:auto] dark:border-white/10">
      <h2 className="font-light text-22">{title}</h2>
      {children}
    </section>
  )
}

/** A control, or several states of it, with a label. */
export function Sample({ name, className, children }: { name: string; className?: string; children: ReactNode }) {
  // min-w-0 lets the controls shrink and wrap rather than widen the row.
  return (
    <div className="flex gap-6">
      <h3 className="w-44 shrink-0 pt-1 font-medium text-12 text-shadyLady dark:text-tyranus">{name}</h3>
      <div className={cn('flex min-w-0 grow flex-wrap items-center gap-4', className)}>{children}</div>
    </div>
  )
}
