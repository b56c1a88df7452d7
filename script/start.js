// `npm start [FOLDER]` opens the application, with the folder if one is given. It first builds everything that is older
// than its sources.
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { at, run, setUp, start } from './setup.js'

const [given] = process.argv.slice(2)
// npm runs this in the project's folder. Windows takes the end of "D:\" for a quotation mark that belongs to the name.
const folder = given && resolve(process.env.INIT_CWD || '', given.replace(/"$/, '\\'))
if (folder && !existsSync(folder)) {
  console.error(`There is no folder ${folder}.`)
  process.exit(1)
}
setUp()
if (isPageOld() && !run('vite build --logLevel=warn')) process.exit(1)
start('src/shell/start.ts', ...(folder ? [folder] : []))

function isPageOld() {
  const page = at('dist/page/index.html')
  if (!existsSync(page)) return true
  const built = statSync(page).mtimeMs
  const isNewer = path => {
    const facts = statSync(path)
    return facts.mtimeMs > built || (facts.isDirectory() && readdirSync(path).some(name => isNewer(join(path, name))))
  }
  return ['src', 'platform', 'package-lock.json', 'vite.config.ts'].some(name => isNewer(at(name)))
}
