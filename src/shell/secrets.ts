import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { runtime } from './runtime.ts'

/**
 * Encrypts texts that must not be readable on disk, such as the sign-in. Only this user can read the key file. It is
 * outside the data folder, so that a copy of that folder is useless elsewhere.
 */
export function protectText(text: string): string {
  const start = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', getKey(), start)
  const content = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
  return Buffer.concat([start, cipher.getAuthTag(), content]).toString('base64')
}

export function unprotectText(text: string): string | undefined {
  try {
    const bytes = Buffer.from(text, 'base64')
    const decipher = createDecipheriv('aes-256-gcm', getKey(), bytes.subarray(0, 12))
    decipher.setAuthTag(bytes.subarray(12, 28))
    return Buffer.concat([decipher.update(bytes.subarray(28)), decipher.final()]).toString('utf8')
  } catch {
    return undefined
  }
}

let key: Buffer | undefined

function getKey(): Buffer {
  if (key) return key
  const own = process.env.APP_DATA_PATH // a run that keeps everything in one folder keeps the key there, too
  const file = own ? path.join(path.resolve(own), 'key') : path.join(runtime.path('home'), '.orvelle-tessary', 'key')
  mkdirSync(path.dirname(file), { recursive: true, mode: 0o700 })
  try {
    writeFileSync(file, randomBytes(32), { mode: 0o600, flag: 'wx' })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
  key = readFileSync(file)
  return key
}
