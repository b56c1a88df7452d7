// Sorts the texts of every language by id and writes the types of the values that each text needs. Run it after
// changing a text: node script/messages.ts
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describeValues } from '../src/ui/locales/describeValues.ts'

const folder = join(import.meta.dirname, '../src/ui/locales')
for (const name of readdirSync(folder).filter(name => name.endsWith('.json'))) {
  const table = readTable(name)
  const sorted = Object.fromEntries(Object.entries(table).sort(([a], [b]) => (a < b ? -1 : 1)))
  writeFileSync(join(folder, name), `${JSON.stringify(sorted, null, 2)}\n`)
}
writeFileSync(join(folder, 'values.ts'), describeValues(readTable('en-US.json')))

function readTable(name: string): Record<string, string> {
  return JSON.parse(readFileSync(join(folder, name), 'utf8'))
}
