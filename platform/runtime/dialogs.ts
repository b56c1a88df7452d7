import { execFile } from 'node:child_process'
import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { promisify } from 'node:util'
import { inOneSpelling } from '../disk.ts'
import { inUnicode } from './language.ts'
import { type Command, recordProgram } from './programs.ts'
import type { MessageOptions, OpenDialogOptions } from './types.ts'

const run = promisify(execFile)

/** Answers for the next file dialogs, for tests. TESSARY_DIALOG_ANSWERS is a JSON list of lists of paths. */
const answers: (string[] | null)[] | undefined =
  process.env.TESSARY_DIALOG_ANSWERS && JSON.parse(process.env.TESSARY_DIALOG_ANSWERS)

let lastFolder: string | undefined
/**
 * Returns the folder where a dialog starts by default. macOS and Windows choose one themselves. On Linux, the dialog
 * would start with recent files, which include no folders.
 */
function startFolder(): string | undefined {
  if (process.platform !== 'linux') return undefined
  const folder = [lastFolder, join(homedir(), 'Pictures')].find(folder => folder && existsSync(folder))
  return `${folder ?? homedir()}/`
}

export async function askForFiles(options: OpenDialogOptions): Promise<{ canceled: boolean; filePaths: string[] }> {
  const chosen = answers
    ? (answers.shift() ?? [])
    : await openDialog({ ...options, defaultPath: options.defaultPath || startFolder() })
  const filePaths = await Promise.all(chosen.map(inOneSpelling))
  if (filePaths[0]) lastFolder = dirname(filePaths[0])
  return { canceled: !filePaths.length, filePaths }
}

async function openDialog(options: OpenDialogOptions): Promise<string[]> {
  try {
    const { stdout } = await ask(openDialogCommand(options))
    return stdout.split(/\r?\n/).filter(Boolean)
  } catch (error) {
    // The user has cancelled the dialog. On a Mac, cancelling gives an empty answer, and this code means any error.
    if ((error as { code: unknown }).code === 1 && process.platform !== 'darwin') return []
    throw error
  }
}

async function ask([program, ...args]: Command) {
  return run(program, args, { maxBuffer: 64 * 1024 * 1024, env: await inUnicode() })
}

export function openDialogCommand(options: OpenDialogOptions, platform = process.platform): Command {
  const { buttonLabel = '', defaultPath = '', properties = [], filters = [] } = options
  const title = options.title || buttonLabel // these systems do not let dialogs rename their button
  const folders = properties.includes('openDirectory')
  const several = properties.includes('multiSelections')
  const extensions = filters.flatMap(filter => filter.extensions).filter(extension => extension !== '*')
  if (platform === 'darwin') {
    const given = JSON.stringify({ title, defaultPath, folders, several, extensions })
    return ['osascript', '-l', 'JavaScript', '-e', MAC_DIALOG, given]
  }
  if (platform === 'win32') {
    const given = [title, defaultPath, String(folders), String(several), extensions.map(e => `*.${e}`).join(';')]
    return ['powershell', '-NoProfile', '-STA', '-Command', `& {${WINDOWS_DIALOG}}`, ...given.map(quoteForPowerShell)]
  }
  return [
    'zenity',
    '--file-selection',
    '--modal',
    '--separator=\n',
    ...(title ? [`--title=${title}`] : []),
    ...(folders ? ['--directory'] : []),
    ...(several ? ['--multiple'] : []),
    ...(defaultPath ? [`--filename=${defaultPath}${folders ? '/' : ''}`] : []),
    ...filters.map(({ name, extensions }) => `--file-filter=${name} | ${extensions.map(e => `*.${e}`).join(' ')}`),
  ]
}

// The options are passed as an argument or as quoted texts, never as part of the script.
const MAC_DIALOG = `function run([given]) {
  const o = JSON.parse(given), app = Application.currentApplication()
  app.includeStandardAdditions = true
  const options = { multipleSelectionsAllowed: o.several }
  if (o.title) options.withPrompt = o.title
  if (o.defaultPath) options.defaultLocation = Path(o.defaultPath)
  if (o.extensions.length && !o.folders) options.ofType = o.extensions
  app.activate()
  for (;;) {
    try {
      const chosen = o.folders ? app.chooseFolder(options) : app.chooseFile(options)
      return [].concat(chosen).map(String).join('\\n')
    } catch (error) {
      if (error.errorNumber === -128) return ''
      if (!options.defaultLocation) throw error
      delete options.defaultLocation // it may have gone
    }
  }
}`

const WINDOWS_DIALOG = `param($title, $start, $folders, $several, $filter)
  [Console]::OutputEncoding = [Text.Encoding]::UTF8
  Add-Type -AssemblyName System.Windows.Forms
  if ($folders -eq 'true') {
    $dialog = New-Object Windows.Forms.FolderBrowserDialog
    $dialog.Description = $title
    $dialog.SelectedPath = $start
  } else {
    $dialog = New-Object Windows.Forms.OpenFileDialog
    $dialog.Title = $title
    $dialog.InitialDirectory = $start
    $dialog.Multiselect = $several -eq 'true'
    if ($filter) { $dialog.Filter = $filter + '|' + $filter }
  }
  $owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }
  if ($dialog.ShowDialog($owner) -eq 'OK') {
    if ($folders -eq 'true') { $dialog.SelectedPath } else { $dialog.FileNames }
  }`

export function quoteForPowerShell(value: string): string {
  return `'${value.replace(/['\u2018\u2019\u201a\u201b]/g, '$&$&')}'`
}

/** Shows a message box of the system and returns the number of the chosen button. */
export async function showMessage({ message, detail = '', buttons }: MessageOptions): Promise<number> {
  const command = messageCommand({ message, detail, buttons })
  if (recordProgram(command)) return 0
  const { stdout, failed } = await ask(command).then(
    ({ stdout }) => ({ stdout, failed: false }),
    error => ({ stdout: String(error.stdout ?? ''), failed: true }),
  )
  const named = buttons.indexOf(stdout.trim())
  return named >= 0 ? named : failed ? buttons.length - 1 : 0
}

export function messageCommand(
  { message, detail = '', buttons }: MessageOptions,
  platform = process.platform,
): Command {
  if (platform === 'darwin')
    return ['osascript', '-l', 'JavaScript', '-e', MAC_MESSAGE, JSON.stringify({ message, detail, buttons })]
  if (platform === 'win32') {
    const kind = buttons.length > 1 ? 'OKCancel' : 'OK'
    const given = [message, detail, kind, buttons[0] ?? '', buttons[1] ?? ''].map(quoteForPowerShell)
    return ['powershell', '-NoProfile', '-STA', '-Command', `& {${WINDOWS_MESSAGE}}`, ...given]
  }
  const [first = 'OK', ...others] = buttons
  const text = ['--no-markup', `--text=${detail ? `${message}\n\n${detail}` : message}`, `--ok-label=${first}`]
  return others.length
    ? ['zenity', '--question', ...text, `--cancel-label=${others[0]}`]
    : ['zenity', '--info', ...text]
}

const MAC_MESSAGE = `function run([given]) {
  const o = JSON.parse(given), app = Application.currentApplication()
  app.includeStandardAdditions = true
  app.activate()
  return app.displayAlert(o.message, { message: o.detail, buttons: o.buttons.slice().reverse(), defaultButton: o.buttons[0] }).buttonReturned
}`

const WINDOWS_MESSAGE = `param($message, $detail, $kind, $first, $second)
  [Console]::OutputEncoding = [Text.Encoding]::UTF8
  Add-Type -AssemblyName System.Windows.Forms
  $answer = [Windows.Forms.MessageBox]::Show($detail, $message, $kind)
  if ($answer -eq 'OK') { $first } else { $second }`
