/*
 * Turns formatted combinations into the list of parts that a view draws. Combinations with equal
 * modifiers have their keys gathered into ranges, and the options decide how much is then merged.
 * One function keeps a list for each combination, and the other joins these lists with dividers.
 */
import { dequal } from 'dequal'
import type { ShortcutRecord } from './shortcuts.ts'

/** The parts of key combinations as they are drawn, one cap or sign after another. */
export type KeyPart =
  | { type: 'modifier' | 'modifier-delimiter' | 'key' | 'click' | 'range-divider' | 'combo-divider'; value: string }
  | KeyRange
interface KeyRange {
  type: 'range'
  value: string
  valueStart: string
  valueEnd: string
}

export interface KeyPartOptions {
  /** Shows modifiers only once if all combinations share them. */
  combineModifiers?: boolean
  /** Puts a range of keys on one cap: "1-5". */
  combineKeyParts?: boolean
  /** Keeps a range in one part. */
  combineRanges?: boolean
}

export function buildShortcutKeyParts(shortcuts: readonly ShortcutRecord[], options: KeyPartOptions = {}): KeyPart[] {
  return buildShortcutCombos(shortcuts, options).flatMap((combo, index) =>
    index ? [{ type: 'combo-divider', value: '/' }, ...combo] : combo,
  )
}

/** Returns the same parts, as one list for each combination. */
export function buildShortcutCombos(
  shortcuts: readonly ShortcutRecord[],
  { combineModifiers, combineKeyParts, combineRanges }: KeyPartOptions = {},
): KeyPart[][] {
  const [first, ...others] = shortcuts
  if (!first) return []
  // Keys are only gathered under equal modifiers, otherwise a range would hide which modifier
  // belongs to which key. The comparison minds the order of modifiers.
  if (!others.length || others.some(({ modifiers }) => !dequal(modifiers, first.modifiers)))
    return shortcuts.map(shortcut => [...modifierParts(shortcut), keyPart(shortcut)])

  const modifiers = modifierParts(first)
  const keys = toKeyRange(shortcuts.map(({ key }) => key))
  // Without a range the keys stay on caps of their own. With one, all of them share a cap: 1, 2, 3
  // and X become "1-3/X".
  if (combineKeyParts && keys.some(({ type }) => type === 'range'))
    return [[...modifiers, { type: 'key', value: keys.map(({ value }) => value).join('/') }]]
  return keys.map((key, index) => [
    ...(index && combineModifiers ? [] : modifiers),
    ...(key.type === 'range' && !combineRanges ? writtenOut(key) : [key]),
  ])
}

/** Shortens three or more neighbouring keys to a range: "1" to "5". */
export function toKeyRange(keys: readonly string[]): KeyPart[] {
  if (keys.length <= 2) return keys.map(singleKey)
  const runs: string[][] = []
  // Sorts a copy, because the order of the caller is needed again below.
  for (const key of [...keys].sort((a, b) => code(a) - code(b))) {
    const run = runs.at(-1)
    if (run && code(key) === code(run.at(-1)!) + 1) run.push(key)
    else runs.push([key])
  }
  // Runs of two are split again, then each run moves to where its lowest key stood. From x, 3, 2,
  // 1, b, a come x, 1-3, b, a: "1" is at index 3, before b and a.
  return runs
    .flatMap(run => (run.length > 2 ? [run] : run.map(key => [key])))
    .sort(([a], [b]) => keys.indexOf(a!) - keys.indexOf(b!))
    .map(run => (run.length > 1 ? range(run[0]!, run.at(-1)!) : singleKey(run[0]!)))
}

/**
 * Looks at the first character only, so F5 and F6 have equal codes and never join.
 */
const code = (key: string) => key.charCodeAt(0)
const singleKey = (value: string): KeyPart => ({ type: 'key', value })
const range = (valueStart: string, valueEnd: string): KeyRange => ({
  type: 'range',
  value: `${valueStart}-${valueEnd}`,
  valueStart,
  valueEnd,
})

/**
 * Without modifiers there must be no delimiter either, or a lone key would begin with one.
 */
function modifierParts({ modifiers, comboDelimiter }: ShortcutRecord): KeyPart[] {
  if (!modifiers.length) return []
  return [
    ...modifiers.map((value): KeyPart => ({ type: 'modifier', value })),
    { type: 'modifier-delimiter', value: comboDelimiter },
  ]
}

const keyPart = ({ key, isClick }: ShortcutRecord): KeyPart =>
  isClick ? { type: 'click', value: key } : singleKey(key)

const writtenOut = ({ valueStart, valueEnd }: KeyRange): KeyPart[] => [
  singleKey(valueStart),
  { type: 'range-divider', value: '-' },
  singleKey(valueEnd),
]
