/** Returns the folder that the dropped or chosen files and folders are in, or null if there is more than one. */
export function chosenFolder(
  paths: readonly string[],
  files: readonly string[],
  dirname: (path: string) => string,
): { folder: string; individualFileSelected: boolean } | null {
  const areFiles = new Set(files)
  const [folder, ...others] = new Set(paths.map(path => (areFiles.has(path) ? dirname(path) : path)))
  if (folder === undefined || others.length) return null
  return { folder, individualFileSelected: paths.length > 1 || paths[0] !== folder }
}
