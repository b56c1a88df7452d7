import { expect, test } from 'vitest'
import { takeLock } from './lock.ts'

test('a data folder that cannot be written is told in words', async () => {
  const belowFile = `${import.meta.filename}/data`
  await expect(takeLock(belowFile, [], () => {})).rejects.toThrow(`Nothing can be written into ${belowFile}`)
})
