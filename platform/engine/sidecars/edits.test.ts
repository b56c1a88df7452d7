import { expect, test } from 'vitest'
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
