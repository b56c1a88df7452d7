import { Refusal } from './refusal.ts'

/** What a page sends is checked where it could do harm: types say only what it should send. */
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
