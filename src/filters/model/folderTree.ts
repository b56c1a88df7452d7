import { separatorOf } from '../../core/fileNames.ts'

/** A folder of the shoot, with the number of photographs directly in it. */
interface FolderNode {
  name: string
  /** The folder's value in the filter. */
  key: string
  count: number
  children: FolderNode[]
}

/** Builds the tree of folders. Folders that only contain other folders are included, with a count of 0. */
export function folderTree(fileCounts: ReadonlyMap<string, number>): FolderNode[] {
  const root: FolderNode = { name: '', key: '', count: 0, children: [] }
  for (const key of fileCounts.keys()) {
    const separator = separatorOf(key)
    let node = root
    for (const name of key.split(separator).filter(Boolean)) {
      let child = node.children.find(other => other.name === name)
      if (!child) {
        const childKey = node.key + separator + name
        child = { name, key: childKey, count: fileCounts.get(childKey) ?? 0, children: [] }
        node.children.push(child)
      }
      node = child
    }
  }
  sortNumbered(root)
  return root.children
}

/** Sorts folders named by a number to the front. The others stay in the order of their first photographs. */
function sortNumbered(node: FolderNode): void {
  const isNumber = ({ name }: FolderNode) => /^(0|[1-9]\d*)$/.test(name)
  const numbered = node.children.filter(isNumber).sort((a, b) => Number(a.name) - Number(b.name))
  node.children = [...numbered, ...node.children.filter(child => !isNumber(child))]
  for (const child of node.children) sortNumbered(child)
}

/** Returns all folders below this one, each after the folders inside it. */
const foldersBelow = (node: FolderNode): FolderNode[] => node.children.flatMap(child => [...foldersBelow(child), child])

/** A line of the folder menu. It has three levels, and a line on the third includes everything below it. */
export interface FolderLine {
  name: string
  key: string
  depth: number
  fileCount: number
  /** The folders that a click shows or hides. */
  keys: string[]
  /** The number of folders that have no line of their own. */
  subFolderCount: number
}

export function folderLines(nodes: readonly FolderNode[], depth = 0): FolderLine[] {
  return nodes.flatMap(node => {
    const below = depth < 2 ? [] : foldersBelow(node)
    const folders = [...below, node]
    const line: FolderLine = {
      name: node.name,
      key: node.key,
      depth,
      fileCount: folders.reduce((sum, { count }) => sum + count, 0),
      keys: folders.map(({ key }) => key),
      subFolderCount: below.length,
    }
    return depth < 2 ? [line, ...folderLines(node.children, depth + 1)] : [line]
  })
}

/** Returns the folder's name for buttons: without the folder of the shoot, unless it is that folder itself. */
export function folderLabel(key: string): string {
  const separator = separatorOf(key)
  const [shoot = '', ...below] = key.split(separator).filter(Boolean)
  return below.length ? below.join(separator) : shoot
}
