/** How paths are told apart here. */
interface Paths {
  isDirectory(path: string): boolean
  path: { dirname(path: string): string }
}

/** The one folder that dropped or chosen files and folders stand for; null when there are several. */
export function chosenFolder(
  paths: readonly string[],
  { isDirectory, path: { dirname } }: Paths,
): { folder: string; individualFileSelected: boolean } | null {
  const folderOf = (path: string) => {
    try {
      return isDirectory(path) ? path : dirname(path)
    } catch {
      return path // it is gone, which the engine will tell
    }
  }
  const [folder, ...others] = new Set(paths.map(folderOf))
  if (folder === undefined || others.length) return null
  return { folder, individualFileSelected: paths.length > 1 || paths[0] !== folder }
}
