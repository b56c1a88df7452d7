/*
 * Lays out a preferences screen: a column of limited width holds the sections, each with a heading
 * line above its content, and subheadings divide that content. The components keep no state and
 * only place what they are given.
 */
import type { ReactNode } from 'react'
import { PreferencesSectionHeading } from './PreferencesSectionHeading.tsx'

/** The layout of every screen of the preferences. */

export function PreferenceScreenColumn({ children }: { children: ReactNode }) {
  return <div className="flex max-w-[820px] flex-col px-10 py-8">{children}</div>
}

interface PreferenceSectionProps {
  /**
   * Must be plain text, since it also serves as the accessible name of the section.
   */
  title: string
  /** Shown at the end of the title's line. */
  aside?: ReactNode
  /** Shown above the title. */
  badge?: ReactNode
  children: ReactNode
}
/**
 * The first section drops its top padding and the last its border, which works only while sections
 * are direct siblings.
 */
export function PreferenceSection({ title, aside, badge, children }: PreferenceSectionProps) {
  return (
    <section aria-label={title} className="border-cinderBlock border-b py-8 first:pt-0 last:border-b-0">
      {badge && <div className="mb-2">{badge}</div>}
      <div className="mb-4 flex items-baseline justify-between">
        <PreferencesSectionHeading name={title} />
        {aside}
      </div>
      <div className="flex flex-col items-start gap-2 text-14">{children}</div>
    </section>
  )
}

export function PreferenceSubheading({ children }: { children: ReactNode }) {
  return (
    <h4 className="mt-4 mb-1 flex items-center gap-2 font-bold text-10 text-shadyLady uppercase tracking-widest first:mt-0">
      {children}
    </h4>
  )
}
