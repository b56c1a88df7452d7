import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { readMetadata } from './metadata.ts'
import { readCaptureTimes } from './read/captureTimes.ts'

vi.mock('./read/exiftool.ts', async original => ({
  ...(await original<object>()),
  exiftool: async () =>
    Buffer.from(`[{
  "SourceFile": "D:/Shoot/Erster Tanz/IMG_1.CR3",
  "DateTimeOriginal": "2026:05:16 13:05:09",
  "Model": "X 1"
}]
`),
}))
beforeAll(() => void vi.stubGlobal('process', { ...process, platform: 'win32' }))
afterAll(() => void vi.unstubAllGlobals())

test('on Windows, metadata and capture times are assigned to the right file', async () => {
  const file = 'D:\\Shoot\\Erster Tanz\\IMG_1.CR3'
  const capturedAt = Date.UTC(2026, 4, 16, 13, 5, 9)
  expect((await readMetadata([file])).get(file)).toMatchObject({ capturedAt, shot: { model: 'X 1' } })
  expect(await readCaptureTimes([file])).toEqual(new Map([[file, capturedAt]]))
})
