import { bytesOf } from '../../disk.ts'

/** Returns files in the format that programs exchange: one address on each line. */
export const uriList = (files: readonly string[]): Buffer =>
  Buffer.from(files.map(file => `${addressOf(file)}\r\n`).join(''))

function addressOf(file: string): string {
  const bytes = Buffer.from(bytesOf(file))
  return `file://${bytes.toString('latin1').replace(/[^\w/.~-]/g, byte => `%${byte.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')}`)}`
}
