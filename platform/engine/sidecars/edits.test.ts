import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { exiftool } from '../pictures/read/exiftool.ts'
import { cameraRawOf } from './cameraRaw.ts'
import { type Edit, writeEdits } from './edits.ts'
import { SideFile } from './xmp.ts'

const plain = { exposure: 0, contrast: 0, highlights: 0, shadows: 0, whites: 0, blacks: 0, warmth: 0, tint: 0 }

test('two styles with the same name stay two snapshots, however often they are written, also when one gets a new name', () => {
  const edit = (exposure: string): Edit => ({
    name: 'Weddings',
    isMain: false,
    settings: { 'crs:Exposure2012': exposure },
  })
  const file = new SideFile()
  for (let times = 0; times < 2; times++) writeEdits(file, [edit('+1.00'), edit('-1.00')], '2026-12-25')
  expect(file.toString().match(/(?<=Exposure2012=")[^"]+/g)).toEqual(['+1.00', '-1.00'])
  writeEdits(file, [{ ...edit('+1.00'), name: 'Evenings' }], '2026-12-25')
  expect(file.toString().match(/(?<=Name=")[^"]+/g)).toEqual(['Weddings', 'Evenings'])
})

test('our edits are recognised after another program has added a star', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'edits-'))
  const copy = join(folder, 'copy.xmp')
  const curve: [number, number][] = [
    [0, 12],
    [128, 140],
    [255, 250],
  ]
  const further = { Look: { Name: 'Natural', Amount: 1, Parameters: { Version: '15.0', LookTable: 'A1' } } }
  const settings = (exposure: number) => cameraRawOf({ ...plain, exposure, curve, further }, undefined)
  let file = new SideFile()
  for (const exposure of [0.5, 0.5, 1]) {
    const edits = ['Weddings', 'Evenings'].map((name, at) => ({ name, isMain: !at, settings: settings(exposure + at) }))
    writeEdits(file, edits, '2026-12-25')
    await writeFile(copy, file.toString())
    await exiftool(['-q', '-overwrite_original', `-Rating=${exposure * 2}`, copy])
    file = new SideFile(await readFile(copy, 'utf8'))
  }
  const [{ SavedSettings }] = JSON.parse(String(await exiftool(['-json', '-struct', '-XMP:all', copy])))
  expect(SavedSettings).toMatchObject([{ Name: 'Evenings', Parameters: { Exposure2012: '+2.00' } }])
  await rm(folder, { recursive: true })
})

test('a profile keeps its names in all languages, and has no empty values, which stricter programs refuse', () => {
  const further = { Look: { Name: 'Natural', Group: { 'x-default': 'Profiles' }, Parameters: {}, Tags: [] } }
  const file = new SideFile()
  writeEdits(file, [{ name: 'A', isMain: true, settings: cameraRawOf({ ...plain, further }, undefined) }], '2026-12-25')
  const group = '<crs:Group><rdf:Alt><rdf:li xml:lang="x-default">Profiles</rdf:li></rdf:Alt></crs:Group>'
  expect(file.toString()).toMatch(`<rdf:Description><crs:Name>Natural</crs:Name>${group}</rdf:Description>`)
})
