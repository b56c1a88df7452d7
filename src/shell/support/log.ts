import {
  closeSync,
  existsSync,
  fstatSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import path from 'node:path'
import { gzipSync } from 'node:zlib'
import { runtime } from '../runtime.ts'
import { redactSecrets } from './redact.ts'

export const MAX_ARCHIVED_LOGS = 10
const MAX_SIZE = 10_485_760

interface LogRecord {
  date: Date
  level: 'error' | 'warn' | 'info' | 'debug'
  scope?: string
  data: unknown[]
}

export const logFile = path.join(process.env.LOGS_PATH || runtime.path('logs'), 'main.log')

/** The application's own log. It also contains the engine's output and the page's messages. */
export const log = {
  error: (...data: unknown[]) => write({ date: new Date(), level: 'error', data }),
  warn: (...data: unknown[]) => write({ date: new Date(), level: 'warn', data }),
  info: (...data: unknown[]) => write({ date: new Date(), level: 'info', data }),
  debug: (...data: unknown[]) => write({ date: new Date(), level: 'debug', data }),
}

export function formatLogAsLogfmt({ date, level, scope, data }: LogRecord): string[] {
  const fields = [`ts=${date.toISOString()}`, `level=${level}`]
  if (scope) fields.push(`scope=${quoteLogfmtValue(scope)}`)
  const [message, ...others] = data
  if (typeof message === 'string') fields.push(`message=${quoteLogfmtValue(message)}`)
  for (const value of typeof message === 'string' ? others : data) {
    if (value instanceof Error) {
      fields.push(`error=${quoteLogfmtValue(value.message)}`)
      if (value.stack) fields.push(`stack=${quoteLogfmtValue(value.stack)}`)
    } else if (typeof value === 'object' && value !== null && !Array.isArray(value)) {
      for (const [key, field] of Object.entries(value)) fields.push(`${key}=${quoteLogfmtValue(field)}`)
    } else if (value !== undefined) fields.push(`data=${quoteLogfmtValue(value)}`)
  }
  return [fields.join(' ')]
}

function quoteLogfmtValue(value: unknown): string {
  if (value === undefined || value === null) return ''
  const text = typeof value === 'object' ? toJson(value) : String(value)
  if (text === '') return '""'
  if (!/[\s"=]/.test(text)) return text
  const escaped = text.replaceAll('\\', '\\\\').replaceAll('"', '\\"').replace(/\r?\n/g, '\\n').replaceAll('\t', '\\t')
  return `"${escaped}"`
}

function toJson(value: object): string {
  try {
    return JSON.stringify(value) ?? ''
  } catch {
    return '[Circular]'
  }
}

/** Makes the file the newest of its numbered archives. */
export function archiveLog({ path: file }: { path: string }): void {
  const archive = (number: number) => `${file}.${number}.gz`
  const moving = `${file}.rotating`
  try {
    renameSync(file, moving) // if this fails, the archives stay where they are
    for (let number = MAX_ARCHIVED_LOGS - 1; number >= 1; number--)
      if (existsSync(archive(number))) renameSync(archive(number), archive(number + 1))
    writeFileSync(archive(1), gzipSync(readFileSync(moving)))
    rmSync(moving)
  } catch (error) {
    console.error('Failed to archive log', error)
  }
}

let open: { file: number; size: number } | undefined

function write(record: LogRecord): void {
  const line = redactSecrets(formatLogAsLogfmt(record)[0]!)
  // people at a terminal can read the file instead
  if (record.level === 'error' || !process.stderr.isTTY) console.error(line)
  if (record.level === 'debug') return
  try {
    if (open && open.size >= MAX_SIZE) {
      closeSync(open.file)
      open = undefined
      archiveLog({ path: logFile })
    }
    open ??= openFile()
    open.size += writeSync(open.file, `${line}\n`)
  } catch (error) {
    console.error('Failed to write the log', error) // a full disk must not end the program
  }
}

function openFile(): { file: number; size: number } {
  mkdirSync(path.dirname(logFile), { recursive: true })
  const file = openSync(logFile, 'a')
  return { file, size: fstatSync(file).size }
}
