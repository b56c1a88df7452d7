import { formatLocaleList } from '../../../ui/locales/lists.ts'

/** The number of files of each type. */
type FileTypeCounts = Readonly<Record<string, number>>

export function toDisplayFileType(type: string): string {
  const upper = type.toUpperCase()
  return upper === 'JPG' ? 'JPEG' : upper
}

/** Returns a text such as "2 JPEG and 3 CR3", and the number of all files. */
export function fileTypeCountsList(
  locale: string,
  counts: FileTypeCounts,
  label: (type: string) => string = type => type,
): { list: string; count: number } {
  const entries = Object.entries(counts)
  return {
    list: formatLocaleList(
      locale,
      entries.map(([type, count]) => `${count} ${label(type)}`),
    ),
    count: entries.reduce((sum, [, count]) => sum + count, 0),
  }
}
