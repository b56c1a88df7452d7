/*
 * Puts an optional icon before a path that is first normalized, then shortened by characters, and
 * finally cut off by CSS if its box is still too narrow.
 */
import type { ReactNode } from 'react'
import { cn } from '../cn.ts'
import { normalizeDisplayPath, shortenPath } from './displayPath.ts'

const sizes = { default: 'text-14', compact: 'text-11', inherit: '' }

interface ShortenedPathProps {
  path: string
  /**
   * The result can be longer than this, because the first and last folder are kept whatever their
   * length.
   */
  maxLength?: number
  icon?: ReactNode
  layout?: keyof typeof sizes
  /** Cuts the text off where its box ends. */
  truncate?: boolean
}

/** Shows a path on one line. */
export function ShortenedPath({ path, maxLength = 42, icon, layout = 'default', truncate = true }: ShortenedPathProps) {
  return (
    <span className={cn('inline-flex min-w-0 max-w-full items-center gap-2 whitespace-nowrap', sizes[layout])}>
      {icon}
      <span className={cn(truncate && 'truncate')}>{shortenPath(normalizeDisplayPath(path), maxLength)}</span>
    </span>
  )
}
