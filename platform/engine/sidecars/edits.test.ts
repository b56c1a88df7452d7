import { expect, test } from 'vitest'
import { cameraRawOf } from './cameraRaw.ts'
import { type Edit, writeEdits } from './edits.ts'
import { SideFile } from './xmp.ts'

test('two styles of one name are two snapshots, however often they are written', () => {
  const edit = (exposure: string): Edit => ({
    name: 'Weddings',
    isMain: false,
    settings: { 'crs:Exposure2012': exposure },
  })
  const file = new SideFile()
  for (let times = 0; times < 2; times++) writeEdits(file, [edit('+1.00'), edit('-1.00')], '2026-12-25')
  expect(file.toString().match(/(?<=Exposure2012=")[^"]+/g)).toEqual(['+1.00', '-1.00'])
})

test('a profile keeps its names in all languages, and nothing stands there empty: stricter programs would refuse it', () => {
  const further = { Look: { Name: 'Natural', Group: { 'x-default': 'Profiles' }, Parameters: {}, Tags: [] } }
  const plain = { exposure: 0, contrast: 0, highlights: 0, shadows: 0, whites: 0, blacks: 0, warmth: 0, tint: 0 }
  const file = new SideFile()
  writeEdits(file, [{ name: 'A', isMain: true, settings: cameraRawOf({ ...plain, further }, undefined) }], '2026-12-25')
  const group = '<crs:Group><rdf:Alt><rdf:li xml:lang="x-default">Profiles</rdf:li></rdf:Alt></crs:Group>'
  expect(file.toString()).toMatch(`<rdf:Description><crs:Name>Natural</crs:Name>${group}</rdf:Description>`)
})
