import { expect, test } from 'vitest'
import type { Drives } from '../drives/drives.ts'
import { expectRoom, type Need } from './room.ts'

const drives = { holding: async () => undefined } as unknown as Drives
const roomAt = async (folder: string) => ({ drive: folder.startsWith('/a') ? 1 : 2, free: 100 })
const need = (folder: string, role: Need['role'], bytes = 60): Need => ({ folder, role, bytes })

test.each([
  ['alone', [need('/a/one', 'destination')], 'fits'],
  [
    'while another card is copied to the same disk',
    [need('/a/one', 'destination'), need('/a/two', 'under way')],
    [40, 20],
  ],
  ['while one is copied to another disk', [need('/a/one', 'destination'), need('/b/two', 'under way', 200)], 'fits'],
  ['with its backup on the same disk', [need('/a/one', 'destination'), need('/a/two', 'backup')], [100, 20]],
])('a card %s: %j, %s', async (_, needs, expected) => {
  const told = await expectRoom(needs, 60, drives, roomAt).then(
    () => 'fits',
    ({ errors: [{ meta }] }) => [meta.insufficient_volumes[0].free_bytes, meta.space_required],
  )
  expect(told).toEqual(expected)
})
