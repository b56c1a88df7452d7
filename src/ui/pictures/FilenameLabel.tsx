import { cn } from '../cn.ts'

interface FilenameLabelProps {
  filename: { filenameStart: string; filenameEnd: string | null }
  className?: string
}

/**
 * Shows a file name on one line. If space is short, its start is cut off, because the number at the end distinguishes
 * photographs.
 */
export function FilenameLabel({ filename: { filenameStart, filenameEnd }, className }: FilenameLabelProps) {
  return (
    <span
      data-private=""
      title={filenameStart + (filenameEnd ?? '')}
      className={cn('flex min-w-0 max-w-full justify-center whitespace-pre', className)}
    >
      <span className="truncate">{filenameStart}</span>
      {filenameEnd && <span className="shrink-0">{filenameEnd}</span>}
    </span>
  )
}
