import { lastPathSegment, separatorOf } from '../../core/fileNames.ts'
import type { FilenameFormulaBlock } from '../../preferences/model/preferences.ts'
import { captureDate } from '../../ui/locales/dates.ts'

/** The data that can be used in a name. */
interface NameFacts {
  captureTimestamp?: number | null
  /** The index among the photographs that are renamed together, starting at 0. */
  imageIndex: number
  projectName: string
  cameraSerial?: string
  /** The name without extension. */
  originalFilename?: string
}

const dateTokens: Record<string, string> = { YYYY: 'YYYY', YY: 'YY', MM: 'MM', DD: 'DD', captureTime: 'HHmmss' }

/** Returns the start of a sequence. If the block was a text before, its parameter may not be a number. */
export const sequenceStart = (param: string | undefined): string => (/^\d+$/.test(param ?? '') ? param! : '0001')

/** Returns the text that a block adds to a name. */
function blockText({ type, param }: FilenameFormulaBlock, facts: NameFacts): string {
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

/**
 * Matches characters that file systems reject, or that lead to another folder. Names can contain them because they come
 * from people and files.
 */
// biome-ignore lint/suspicious/noControlCharactersInRegex: that is what it is for
const REFUSED = /[/\\\u0000-\u001f\u007f:*?"<>|]/g
const safeInName = (text: string) => text.replace(REFUSED, '-')

/**
 * Removes characters that cannot be typed into a name. Letters such as those in "Müller & Söhne" are allowed. Brackets
 * are separate blocks.
 */
export const typedText = (text: string): string => text.replace(REFUSED, '').replace(/[()[\]]/g, '')

/** Returns the name without extension, or an empty text if the formula creates none. */
export const buildFilenameFromFormula = (formula: readonly FilenameFormulaBlock[], facts: NameFacts): string =>
  formula
    .map(block => blockText(block, facts))
    .join('')
    .trim()
    .replace(/^\.+|\.+$/g, '')

interface NamedImage {
  id: string
  /** The path without extension. Text after a dot belongs to the name. */
  path: string
  captureTimestamp?: number | null
  cameraSerial?: string
}

const folderOf = (path: string) => path.slice(0, path.lastIndexOf(separatorOf(path)) + 1)

/** Returns the new name, or the original one if the formula creates none. */
function nameOf(image: NamedImage, imageIndex: number, formula: readonly FilenameFormulaBlock[], projectName: string) {
  const originalFilename = lastPathSegment(image.path)
  return buildFilenameFromFormula(formula, { ...image, imageIndex, projectName, originalFilename }) || originalFilename
}

/**
 * Returns the new paths without extensions. No two photographs get the same name, and none gets that of another file in
 * the folder: if names are equal, a number is added to the later ones.
 */
export function newPaths(
  images: readonly NamedImage[],
  formula: readonly FilenameFormulaBlock[],
  projectName: string,
  others: Iterable<string>,
  firstIndex = 0,
): { id: string; path: string }[] {
  const taken = new Set(Array.from(others, path => path.toLowerCase()))
  const numbers = new Map<string, number>() // remembers the last number, because thousands may have the same name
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

/** Longer numbers are dates, not sequences. */
const LONGEST_SEQUENCE = 5

/**
 * Returns the index with which a sequence continues when photographs are added: after the last number that the formula
 * gave to existing ones.
 */
export function nextIndex(
  named: readonly NamedImage[],
  formula: readonly FilenameFormulaBlock[],
  projectName: string,
): number {
  const sequence = formula.findIndex(({ type }) => type === 'seqFrom')
  // After the camera's original names, any number could belong to them.
  if (sequence < 0 || formula.slice(0, sequence).some(({ type }) => type === 'originalFilename')) return 0
  const start = sequenceStart(formula[sequence]!.param)
  const patternOf = (block: FilenameFormulaBlock, at: number, cameraSerial: string) => {
    if (at === sequence) return `(\\d{${start.length},${Math.max(start.length, LONGEST_SEQUENCE)}})`
    if (block.type === 'originalFilename') return '.*'
    const text = blockText(block, { captureTimestamp: 0, imageIndex: 0, projectName, cameraSerial })
    // Matches any date, because capture times may have been corrected since.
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

/** A part of a name that comes from a block, or the number added at the end. */
export interface NamePart {
  key: string
  type: string
  text: string
}

/** Returns the names of the first two photographs and the last one, without computing the thousands in between. */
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
    // spaces and dots are removed at both ends of a name
    const text = left.startsWith(whole) ? whole : whole.trim().replace(/^\.+|\.+$/g, '')
    if (!text || !left.startsWith(text)) continue
    parts.push({ key: block.key, type: block.type, text })
    left = left.slice(text.length)
  }
  return left ? [...parts, { key: 'rest', type: '', text: left }] : parts
}
