import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

test('npm installs all packages, however old its Node is', () => {
  const lock = readFileSync(join(import.meta.dirname, '../package-lock.json'), 'utf8')
  const { packages }: { packages: Record<string, object> } = JSON.parse(lock)
  const limited = Object.keys(packages).filter(name => 'engines' in packages[name]!)
  // npm leaves out optional packages whose `engines` do not fit. The program runs with the Node from its packages.
  expect(limited, 'Remove `engines` from these in package-lock.json: npm install adds them').toEqual([])
})
