import { cn } from '../cn.ts'

interface FilenameLabelProps {
  filename: { filenameStart: string; filenameEnd: string | null }
  className?: string
}

/** In one line. Where room is short the start is cut: the number at the end tells photographs apart. */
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
