// Lets Capture One import photographs through its scripting interface.
import { execFile } from 'node:child_process'
import type { CaptureOneShipRequest } from '../editors/editors.ts'
import { answerParent } from './answerParent.ts'

/** Runs in the system's script host, which accepts arguments only this way. */
const IMPORT = `function run([given]) {
  const { shipPaths, applicationName } = JSON.parse(given)
  let captureOne = Application(applicationName)
  if (!captureOne.running()) {
    captureOne.launch()
    delay(3)
    if (!captureOne.running()) throw new Error('Failed to launch Capture One')
    captureOne = Application(applicationName)
  }
  let current = null
  for (let look = 0; look < 10 && !current; look++) {
    try { current = captureOne.currentDocument() } catch (error) {}
    if (!current) delay(1)
  }
  if (!current) throw new Error('Capture One is running but not ready to accept files')
  current.import({ source: shipPaths.map(path => Path(path)) })
  return JSON.stringify({ success: true, message: 'Successfully imported ' + shipPaths.length + ' files into Capture One' })
}`

await answerParent(async () => {
  const request = JSON.parse(process.argv[2] ?? '') as CaptureOneShipRequest
  await new Promise<void>((resolve, reject) =>
    execFile('osascript', ['-l', 'JavaScript', '-e', IMPORT, JSON.stringify(request)], (error, _, complaints) =>
      error ? reject(Object.assign(new Error(complaints.trim() || error.message), { code: error.code })) : resolve(),
    ),
  )
})
