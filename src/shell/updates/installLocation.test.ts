/*
 * Checks which program paths count as a bundle outside the two Applications folders. The home
 * folder is passed in, so the result depends on no real disk.
 */
import { expect, test } from 'vitest'
import { findMisplacedBundle } from './installLocation.ts'

test.each([
  ['/Applications/Orvelle Tessary.app/Contents/Resources/app/', undefined],
  ['/Users/ann/Applications/Orvelle Tessary.app/Contents/', undefined],
  ['/Users/ann/Downloads/Orvelle Tessary.app/Contents/', '/Users/ann/Downloads/Orvelle Tessary.app'],
  ['/Users/ann/code/tessary/', undefined],
])('of %s, %s has to move', (place, bundle) => expect(findMisplacedBundle(place, '/Users/ann')).toBe(bundle))
