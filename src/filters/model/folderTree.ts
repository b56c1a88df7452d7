import { separatorOf } from '../../core/fileNames.ts'

/** A folder of the shoot, with how many photographs lie directly in it. */
export interface FolderNode {
  name: string
  /** What the filter knows it by. */
  key: string
  count: number
  children: FolderNode[]
}

/** Folders that only lead to others stand there too, with no photograph of their own. */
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

/** Folders named by a number come first, in its order; the others stay as their first photographs stand. */
function sortNumbered(node: FolderNode): void {
  const isNumber = ({ name }: FolderNode) => /^(0|[1-9]\d*)$/.test(name)
  const numbered = node.children.filter(isNumber).sort((a, b) => Number(a.name) - Number(b.name))
  node.children = [...numbered, ...node.children.filter(child => !isNumber(child))]
  for (const child of node.children) sortNumbered(child)
}

/** All folders below one, each after those inside it. */
export const foldersBelow = (node: FolderNode): FolderNode[] =>
  node.children.flatMap(child => [...foldersBelow(child), child])

/** A line of the menu: three levels are listed, the third stands for all that lies beneath it. */
export interface FolderLine {
  name: string
  key: string
  depth: number
  fileCount: number
  /** What a click shows or hides. */
  keys: string[]
  /** Folders that have no line of their own. */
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

/** As buttons name it: without the folder of the shoot, unless it is that folder itself. */
export function folderLabel(key: string): string {
  const separator = separatorOf(key)
  const [shoot = '', ...below] = key.split(separator).filter(Boolean)
  return below.length ? below.join(separator) : shoot
}
