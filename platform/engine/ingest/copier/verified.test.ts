/*
 * Lets copyVerified fail in three ways, by replacing one call on a file handle, and checks that it
 * rejects and leaves only the original in the folder.
 */
import { type FileHandle, mkdtemp, open, readdir, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { AnotherCard, copyVerified, Unreadable } from './verified.ts'

const TEXT = 'photograph'
/**
 * Runs instead of sync, when all bytes are written but not yet compared: hashOnDisk then reads
 * 'Xhotograph'.
 */
async function spoilFirstByte(this: FileHandle) {
  await this.write('X', 0)
}

test.each([
  ['another card is in the reader', 'stat', async () => ({ size: TEXT.length, mtimeMs: 0 }), AnotherCard],
  ['the card gives only a part of it', 'read', async () => ({ bytesRead: 0 }), Unreadable],
  ['the disk does not keep what was written', 'sync', spoilFirstByte, /is not what was read/],
] as const)('no photograph counts as copied if %s', async (_, step, trouble, expected) => {
  const home = await mkdtemp(join(tmpdir(), 'verified-'))
  const original = join(home, 'IMG_1.JPG')
  await writeFile(original, TEXT)
  const { size, mtimeMs: written } = await stat(original)
  const file = await open(original)
  // Handles share a prototype, so this reaches the ones copyVerified opens itself. Only the next
  // call is replaced; later ones work normally.
  const spy = vi.spyOn(Object.getPrototypeOf(file), step).mockImplementationOnce(trouble)
  await file.close()
  try {
    await expect(copyVerified(original, join(home, 'copy.JPG'), { size, written })).rejects.toThrow(expected)
    expect(await readdir(home)).toEqual(['IMG_1.JPG'])
  } finally {
    spy.mockRestore()
    await rm(home, { recursive: true })
  }
})
