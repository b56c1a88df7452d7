import { separatorOf } from '../../core/fileNames.ts'

/** Returns the folder of an image, starting with the project's own folder: "/Wedding/Day1". */
export function folderKeyOf(path: string, projectPath: string | undefined): string {
  const folder = path.slice(0, path.lastIndexOf(separatorOf(path)))
  if (!projectPath) return folder
  const parent = projectPath.slice(0, projectPath.lastIndexOf(separatorOf(projectPath)))
  return folder.replace(parent, () => '')
}
