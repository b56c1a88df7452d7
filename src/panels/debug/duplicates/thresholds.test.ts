/*
 * Covers how edits are kept as differences from the loaded thresholds, and which parsed YAML files
 * are accepted or refused.
 */
import { expect, test } from 'vitest'
import { parse } from 'yaml'
import { checkedThresholds, withoutThreshold, withThreshold } from './thresholds.ts'

test('an edit that equals the current value is dropped', () => {
  const loaded = { metadata: { isoDiffMax: 100 }, gaze: {} }
  const edited = withThreshold({}, loaded, 'metadata', 'isoDiffMax', 200)
  expect(edited).toEqual({ metadata: { isoDiffMax: 200 } })
  expect(withThreshold(edited, loaded, 'metadata', 'isoDiffMax', 100)).toEqual({})
  // The loaded gaze gate has no such leaf. A missing leaf counts as null, so setting it to null
  // changes nothing.
  expect(withThreshold({}, loaded, 'gaze', 'gazeYawDiffMax', null)).toEqual({})
  expect(withoutThreshold(edited, 'metadata', 'isoDiffMax')).toEqual({})
})

// The third column is either the accepted thresholds or a part of the error message. The key
// `notes` is not a gate and is dropped without an error, but an unknown leaf within a gate is
// refused.
test.each([
  ['some gates and leaves', 'faces: { faceMssvMin: 0.5 }\nnotes: mine', { faces: { faceMssvMin: 0.5 } }],
  ['a limit turned off', 'gaze: { gazeYawDiffMax: null }', { gaze: { gazeYawDiffMax: null } }],
  ['a list', '[1]', 'Config must be a mapping'],
  ['a gate that is not a mapping', 'pose: 3', 'Gate "pose" must be'],
  ['an unknown leaf', 'pose: { faceMssvMin: 1 }', 'Unknown leaf "pose.faceMssvMin"'],
  ['a number as text', 'pose: { kpMaxAbsDiffMax: "1" }', 'must be a finite number'],
  ['an infinite number', 'pose: { kpMaxAbsDiffMax: .inf }', 'must be a finite number'],
])('a file with %s', (_, text, expected) => {
  // A function, because `toThrow` has to make the call itself to catch the error.
  const read = () => checkedThresholds(parse(text))
  if (typeof expected === 'string') expect(read).toThrow(expected)
  else expect(read()).toEqual(expected)
})
