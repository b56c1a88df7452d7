import { lastPathSegment, separatorOf } from '../../core/fileNames.ts'
import type { FilenameFormulaBlock } from '../../preferences/model/preferences.ts'
import { captureDate } from '../../ui/locales/dates.ts'

/** What a name can be made of. */
export interface NameFacts {
  captureTimestamp?: number | null
  /** Among those that are named together, from 0. */
  imageIndex: number
  projectName: string
  cameraSerial?: string
  /** Without its extension. */
  originalFilename?: string
}

const dateTokens: Record<string, string> = { YYYY: 'YYYY', YY: 'YY', MM: 'MM', DD: 'DD', captureTime: 'HHmmss' }

/** Where a sequence begins. A block that was a text before still holds that text. */
export const sequenceStart = (param: string | undefined): string => (/^\d+$/.test(param ?? '') ? param! : '0001')

/** What a block adds to a name. */
export function blockText({ type, param }: FilenameFormulaBlock, facts: NameFacts): string {
  const token = dateTokens[type]
  if (token) return Number.isFinite(facts.captureTimestamp) ? captureDate(facts.captureTimestamp!).format(token) : ''
  switch (type) {
    case 'seqFrom': {
      const start = sequenceStart(param)
      return String(facts.imageIndex + Number(start)).padStart(start.length, '0')
    }
    case 'projectName':
      return safeInName(facts.projectName.replaceAll(' ', '-'))
    case 'cameraSerial':
      return safeInName(facts.cameraSerial ?? '')
    case 'originalFilename':
      return safeInName(facts.originalFilename ?? '')
    case 'arbitraryText':
      return safeInName(param ?? '')
    default:
      return type
  }
}

/** Names come from people and from files: none may lead to another folder, nor hold what a system refuses. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: that is what it is for
const REFUSED = /[/\\\u0000-\u001f\u007f:*?"<>|]/g
const safeInName = (text: string) => text.replace(REFUSED, '-')

/** What can be typed into a name: clients are called "Müller & Söhne". Brackets are blocks of their own. */
export const typedText = (text: string): string => text.replace(REFUSED, '').replace(/[()[\]]/g, '')

/** The name without extension; empty where the formula makes none. */
export const buildFilenameFromFormula = (formula: readonly FilenameFormulaBlock[], facts: NameFacts): string =>
  formula
    .map(block => blockText(block, facts))
    .join('')
    .trim()
    .replace(/^\.+|\.+$/g, '')

export interface NamedImage {
  id: string
  /** Without extension: what follows a dot belongs to the name. */
  path: string
  captureTimestamp?: number | null
  cameraSerial?: string
}

const folderOf = (path: string) => path.slice(0, path.lastIndexOf(separatorOf(path)) + 1)

/** Where the formula makes no name, the photograph keeps its own. */
function nameOf(image: NamedImage, imageIndex: number, formula: readonly FilenameFormulaBlock[], projectName: string) {
  const originalFilename = lastPathSegment(image.path)
  return buildFilenameFromFormula(formula, { ...image, imageIndex, projectName, originalFilename }) || originalFilename
}

/**
 * The new paths, without extensions. No photograph takes the name of another, in this set or beside it: of equal names
 * the later ones get a number.
 */
export function newPaths(
  images: readonly NamedImage[],
  formula: readonly FilenameFormulaBlock[],
  projectName: string,
  others: Iterable<string>,
  firstIndex = 0,
): { id: string; path: string }[] {
  const taken = new Set(Array.from(others, path => path.toLowerCase()))
  const numbers = new Map<string, number>() // thousands may have the same name
  return images.map((image, index) => {
    const wanted = folderOf(image.path) + nameOf(image, firstIndex + index, formula, projectName)
    const key = wanted.toLowerCase()
    let free = wanted
    let number = numbers.get(key) ?? 0
    while (taken.has(free.toLowerCase())) free = `${wanted}_${++number}`
    numbers.set(key, number)
    taken.add(free.toLowerCase())
    return { id: image.id, path: free }
  })
}

/** Longer ones were no sequence, but dates. */
const LONGEST_SEQUENCE = 5

/** Where the sequence goes on for photographs that join others: after the last number that the formula gave to those. */
export function nextIndex(
  named: readonly NamedImage[],
  formula: readonly FilenameFormulaBlock[],
  projectName: string,
): number {
  const sequence = formula.findIndex(({ type }) => type === 'seqFrom')
  // Behind the names of the camera, any number could be one of its own.
  if (sequence < 0 || formula.slice(0, sequence).some(({ type }) => type === 'originalFilename')) return 0
  const start = sequenceStart(formula[sequence]!.param)
  const patternOf = (block: FilenameFormulaBlock, at: number, cameraSerial: string) => {
    if (at === sequence) return `(\\d{${start.length},${Math.max(start.length, LONGEST_SEQUENCE)}})`
    if (block.type === 'originalFilename') return '.*'
    const text = blockText(block, { captureTimestamp: 0, imageIndex: 0, projectName, cameraSerial })
    // Capture times may have been corrected since.
    return dateTokens[block.type] ? `\\d{${text.length}}` : text.replace(/[^\w ]/g, '\\$&')
  }
  const patterns = new Map<string, RegExp>()
  let last = Number(start) - 1
  for (const { path, cameraSerial = '' } of named) {
    if (!patterns.has(cameraSerial)) {
      const pattern = formula.map((block, at) => patternOf(block, at, cameraSerial)).join('')
      patterns.set(cameraSerial, new RegExp(`^${pattern.trim()}(_\\d+)?$`, 'i'))
    }
    last = Math.max(last, Number(patterns.get(cameraSerial)!.exec(lastPathSegment(path))?.[1] ?? last))
  }
  return last + 1 - Number(start)
}

/** What a block, or a number behind them all, gave to a name. */
export interface NamePart {
  key: string
  type: string
  text: string
}

/** The names of the first two photographs and the last, and nothing of the thousands between them. */
export function exampleNames(
  images: { readonly length: number; at(index: number): NamedImage | undefined },
  formula: readonly FilenameFormulaBlock[],
  projectName: string,
): NamePart[][] {
  const first = [0, 1].flatMap(index => images.at(index) ?? [])
  const names = newPaths(first, formula, projectName, []).map(({ path }) => lastPathSegment(path))
  if (images.length > 2) names.push(nameOf(images.at(images.length - 1)!, images.length - 1, formula, projectName))
  return names.map((name, at) => {
    const imageIndex = at < 2 ? at : images.length - 1
    return partsOf(name, formula, { ...images.at(imageIndex), imageIndex, projectName })
  })
}

function partsOf(name: string, formula: readonly FilenameFormulaBlock[], image: NameFacts & { path?: string }) {
  const facts = { ...image, originalFilename: lastPathSegment(image.path ?? '') }
  const parts: NamePart[] = []
  let left = name
  for (const block of formula) {
    const whole = blockText(block, facts)
    const text = left.startsWith(whole) ? whole : whole.trim().replace(/^\.+|\.+$/g, '') // names lose such signs at their ends
    if (!text || !left.startsWith(text)) continue
    parts.push({ key: block.key, type: block.type, text })
    left = left.slice(text.length)
  }
  return left ? [...parts, { key: 'rest', type: '', text: left }] : parts
}
