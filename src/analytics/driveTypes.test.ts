import { expect, test } from 'vitest'
import type { Drive } from '../clients/engine/drives.ts'
import { destinationDriveType } from './driveTypes.ts'

const drives = [
  { mountPoint: '/', driveIsInternal: true, driveType: 'SolidState' },
  { mountPoint: '/Volumes/CARD', driveIsInternal: false, driveType: 'DigitalCard' },
] as Drive[]

test.each([
  ['/Users/me', 'internal_disk'],
  ['/Volumes/CARD/DCIM', 'memory_card'],
  ['/Volumes/CARD2', 'internal_disk'],
  ['E:\\DCIM', 'unknown'],
])('%s lies on the kind of drive %s', (path, type) => expect(destinationDriveType(path, drives)).toBe(type))
