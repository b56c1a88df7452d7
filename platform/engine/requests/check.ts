import { isAbsolute, resolve } from 'node:path'
import { Refusal } from './refusal.ts'

/** These functions check what a page sends where it could do harm. Types only say what it should send. */
export function text(value: unknown, name: string): string {
  if (typeof value !== 'string' || !value || value.includes('\0')) throw new Refusal(400, `"${name}" must be a text`)
  return value
}
export function list<Item>(value: Item[], name: string): Item[] {
  if (!Array.isArray(value)) throw new Refusal(400, `"${name}" must be a list`)
  return value
}
export function resource<Data extends { attributes?: unknown }>(data: Data | undefined): Data {
  if (!data || typeof data !== 'object' || typeof (data.attributes ?? {}) !== 'object')
    throw new Refusal(400, 'The request holds no data')
  return data
}
/** Returns the full path of a folder, without a separator at its end. */
export function folderOf(path: unknown): string {
  const folder = text(path, 'path')
  if (!isAbsolute(folder) || folder.split(/[/\\]/).includes('..'))
    throw new Refusal(400, 'This is not the full path of a folder', { detail: folder })
  return resolve(folder)
}
