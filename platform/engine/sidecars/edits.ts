import { hash } from 'node:crypto'
import type { Element } from '@xmldom/xmldom'
import type { CameraRaw, CameraRawValue } from './cameraRaw.ts'
import { childrenOf, isNamed, type Properties, type PropertyName, propertiesIn, type SideFile, setIn } from './xmp.ts'

export interface Edit {
  /** The name of the style, which its snapshot gets too. */
  name: string
  settings: CameraRaw
  /** Whether the photograph opens with this edit. The others become snapshots. */
  isMain: boolean
}

/** The property that marks settings as ours. It no longer matches once somebody has changed them. */
const MARK = 'tessary:edit'

/**
 * Writes edits into the side file and returns whether anything changed. The crop always stays.
 *
 * Another person's edits may be hours of work, so they are kept as a snapshot named `today`. If the photograph is to
 * open without any edit, an earlier edit by a style is kept in the same way, because the style may have been deleted.
 */
export function writeEdits(file: SideFile, edits: readonly Edit[], today: string): boolean {
  const former = propertiesIn(file.descriptions, 'crs')
  const crop = new Map([...former].filter(([name]) => isCrop(name)))
  const main = edits.find(({ isMain }) => isMain)
  const ours = new Set<Element>()
  for (const { name, settings, isMain } of edits)
    if (!isMain) addSnapshot(file, name, new Map([...valuesOf(file, settings), ...crop]), ours)
  const isOfStyle = file.text(MARK) === markOf(former)
  if (!main && !isOfStyle) return edits.length > 0
  const isToStay = isOfStyle ? !main : [...former.keys()].some(isWork)
  if (isToStay && !snapshotsIn(file).some(snapshot => markOf(settingsOf(snapshot)) === markOf(former)))
    addSnapshot(file, today, former)
  for (const name of former.keys()) if (!isCrop(name)) file.remove(name)
  file.remove(MARK)
  if (!main) return true
  const settings = valuesOf(file, main.settings)
  for (const [name, value] of settings) file.set(name, value)
  file.set(MARK, markOf(settings))
  return true
}

const isCrop = (name: string) => /^crs:(HasCrop|Crop[A-Z])/.test(name)
/** Programs write these properties for photographs that nobody has edited. */
const idle = /^crs:(Version|ProcessVersion|RawFileName|HasSettings|AlreadyApplied|WhiteBalance|Temperature|Tint)$/
const isWork = (name: string) => !isCrop(name) && !idle.test(name)

const markOf = (settings: Properties) =>
  hash(
    'md5',
    Array.from(settings, ([name, value]) => `${name}=${typeof value === 'string' ? value : textIn(value)}`)
      .filter(line => !isCrop(line))
      .sort()
      .join('\n'),
  )

/**
 * Returns the text in a form that survives other programs. They may rewrite curves and profiles in another order and
 * with a line for each part, only to add a star.
 */
const textIn = (element: Element): string =>
  childrenOf(element).length ? partsOf(element).sort().join() : (element.textContent ?? '')
const partsOf = (element: Element): string[] =>
  childrenOf(element).flatMap(part =>
    childrenOf(part).length ? partsOf(part) : `${part.localName}=${part.textContent}`,
  )

const valuesOf = (file: SideFile, settings: CameraRaw): Properties =>
  new Map(
    entriesOf(settings).map(([name, value]) => [
      name,
      typeof value === 'string' ? value : elementOf(file, name, value),
    ]),
  )
const entriesOf = (settings: CameraRaw) => Object.entries(settings) as [PropertyName, CameraRawValue][]

function elementOf(file: SideFile, name: PropertyName, value: CameraRawValue): Element {
  if (typeof value === 'string') return file.create(name, value)
  if (value instanceof Map) {
    const texts = Array.from(value, ([language, text]) => {
      const item = file.create('rdf:li', text)
      item.setAttributeNS('http://www.w3.org/XML/1998/namespace', 'xml:lang', language)
      return item
    })
    return file.create(name, file.create('rdf:Alt', ...texts))
  }
  const content = isList(value)
    ? file.create('rdf:Seq', ...value.map(item => file.create('rdf:li', item)))
    : file.create('rdf:Description', ...entriesOf(value as CameraRaw).map(([part, own]) => elementOf(file, part, own)))
  return file.create(name, content)
}
const isList = (value: CameraRawValue): value is readonly string[] => Array.isArray(value)

/**
 * Adds a snapshot. It replaces the one that we made for the same style before, perhaps under another name, unless
 * somebody has changed that. `ours` holds the snapshots added in this run, because two styles can have the same name. It
 * is missing when the snapshot is somebody else's work.
 */
function addSnapshot(file: SideFile, name: string, settings: Properties, ours?: Set<Element>): void {
  const parameters = file.create('rdf:Description')
  for (const [property, value] of settings)
    setIn(parameters, property, typeof value === 'string' ? value : (value.cloneNode(true) as Element))
  const snapshot = file.create('rdf:Description', file.create('crss:Parameters', parameters))
  setIn(snapshot, 'crss:Name', name)
  setIn(snapshot, 'crss:Type', 'Snapshot')
  const mark = markOf(settings)
  if (ours) setIn(snapshot, MARK, mark)

  let [bag] = childrenOf(file.element('crss:SavedSettings'))
  if (!bag) {
    bag = file.create('rdf:Bag')
    file.set('crss:SavedSettings', file.create('crss:SavedSettings', bag))
  }
  for (const item of childrenOf(bag)) if (!ours?.has(item) && isOurs(holderOf(item), name, mark)) bag.removeChild(item)
  const item = file.create('rdf:li', snapshot)
  bag.appendChild(item)
  ours?.add(item)
}

const snapshotsIn = (file: SideFile): Element[] =>
  childrenOf(childrenOf(file.element('crss:SavedSettings'))[0]).map(holderOf)
function settingsOf(snapshot: Element): Properties {
  const parameters = childrenOf(snapshot).find(element => isNamed(element, 'crss:Parameters'))
  return propertiesIn(parameters ? [holderOf(parameters)] : [], 'crs')
}
/** Returns the element that holds the properties: a description inside, or else the element itself. */
const holderOf = (element: Element): Element =>
  childrenOf(element).find(part => isNamed(part, 'rdf:Description')) ?? element

/** Whether we made the snapshot, and it has this name or the settings with this mark. */
function isOurs(snapshot: Element, name: string, mark: string): boolean {
  const textOf = (prefix: 'crss' | 'tessary', property: PropertyName) => {
    const value = propertiesIn([snapshot], prefix).get(property)
    return typeof value === 'string' ? value : value?.textContent
  }
  const own = textOf('tessary', MARK)
  return own === markOf(settingsOf(snapshot)) && (own === mark || textOf('crss', 'crss:Name') === name)
}
