import { writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { expect, test, vi } from 'vitest'
import { execCommandOnFork, getSystemInfo, runUtility } from './helpers.ts'

vi.mock('../support/log.ts', () => ({ log: { error() {} } }))

const node = (script: string, ...args: string[]) => [process.execPath, ['-e', script, ...args]] as const

test.each<[string, readonly [string, readonly string[]], { data: string | null; error: object | null }]>([
  [
    'returns the output and passes arguments unchanged',
    node('process.stdout.write(process.argv[1])', '$(id) "; ls'),
    { data: '$(id) "; ls', error: null },
  ],
  [
    'returns the failure',
    node('process.exit(3)'),
    { data: null, error: { message: expect.stringContaining('Command failed'), code: 3 } },
  ],
  [
    'returns nothing when the program wrote to its error output',
    node('console.error("hm")'),
    { data: null, error: null },
  ],
  [
    'reports a missing program',
    ['no-such-program', []],
    { data: null, error: { message: expect.stringContaining('ENOENT') } },
  ],
])('a command that is awaited %s', async (_, [program, args], expected) => {
  expect(await execCommandOnFork(program, [...args], { useExec: true })).toMatchObject(expected)
})

test('the output of a program that may complain still counts', async () => {
  const [program, args] = node('console.error("Loading keywords"); process.stdout.write("/a.lrcat")')
  const options = { useExec: true, mayComplain: true }
  expect(await execCommandOnFork(program, [...args], options)).toMatchObject({ data: '/a.lrcat', error: null })
})

test('a program that is only started is reported once it runs, or when it is missing', async () => {
  expect(await execCommandOnFork(...started)).toEqual({ data: '', error: null })
  expect(await execCommandOnFork('no-such-program')).toMatchObject({
    data: null,
    error: { message: expect.stringContaining('ENOENT') },
  })
  expect(await execCommandOnFork(...started), 'the helper goes on after a failure').toEqual({ data: '', error: null })
})
const started: [string, string[]] = [process.execPath, ['-e', '']]

test('a utility script returns a result, fails or ends without an answer', async () => {
  const script = async (text: string) => {
    const file = path.join(os.tmpdir(), `tessary-utility-${crypto.randomUUID()}.mjs`)
    await writeFile(file, text)
    return pathToFileURL(file).href
  }
  const answer = await script('process.send({ success: true, data: process.argv[2] }, () => process.disconnect())')
  expect(await runUtility(answer, ['this'])).toBe('this')
  await expect(runUtility(await script('console.error("not today")'))).rejects.toThrow('not today')
  await expect(runUtility(await script(''))).rejects.toThrow('without an answer')
  const refusal = `import { answerParent } from '${new URL('answerParent.ts', import.meta.url)}'
    await answerParent(() => Promise.reject(Object.assign(new Error('Not allowed'), { code: 1 })))`
  await expect(runUtility(await script(refusal))).rejects.toMatchObject({ message: 'Not allowed', code: 1 })
  expect(await runUtility('installedPhotoApps.ts')).toBeInstanceOf(Array)
})

test('the system answers questions about itself', async () => {
  const answers = await Promise.all([getSystemInfo('mem'), getSystemInfo('cpu')])
  expect(answers).toMatchObject([{ total: os.totalmem() }, { cores: os.cpus().length }])
  await expect(getSystemInfo('constructor')).rejects.toThrow('tells nothing')
})
