// Runs first in `npm start` and `npm test`, on whichever Node the machine has, even Node 12. So this and start.js can be
// neither TypeScript nor newer JavaScript, such as `??`.
import { spawn, spawnSync } from 'node:child_process'
import { copyFileSync, existsSync, readdirSync, readFileSync, unlinkSync } from 'node:fs'
import { constants } from 'node:os'
import { delimiter, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const project = fileURLToPath(new URL('..', import.meta.url))
const isWindows = process.platform === 'win32'
export const at = path => join(project, path)

/** Installs missing packages and puts the project's own programs first in PATH, as script/env does for a shell. */
export function setUp() {
  if (!isInstalled()) {
    console.error('Installing the packages…')
    if (!run('npm ci --loglevel=error')) process.exit(1)
    // Otherwise, npm would run these scripts with that Node, and Windows cannot replace a running program.
    const programs = ['node', 'node.cmd', 'node.ps1'].map(name => at(`node_modules/.bin/${name}`))
    programs.filter(existsSync).forEach(unlinkSync)
    copyFileSync(at('package-lock.json'), at('node_modules/.installed-lock'))
  }
  process.env.PATH = [dirname(findNode()), at('node_modules/.bin'), process.env.PATH].join(delimiter)
  process.env.UV_THREADPOOL_SIZE = '16'
  process.env.NODE_COMPILE_CACHE = at('.cache/node')
  if (process.platform === 'linux') installPrograms() // macOS and Windows include a browser, dialogs and the rest
}

/** Runs a file of the project and exits with its exit code. */
export function start(file, ...args) {
  const child = spawn(findNode(), [at(file), ...args], { cwd: project, stdio: 'inherit' })
  // Windows sends signals to all programs of a terminal by itself. Forwarding one there would kill the program.
  for (const signal of ['SIGHUP', 'SIGINT', 'SIGTERM']) process.on(signal, () => isWindows || child.kill(signal))
  child.on('exit', (code, signal) => process.exit(signal ? 128 + constants.signals[signal] : code))
}

/** Runs a command and sends its output to the error output. */
export const run = command => spawnSync(command, { cwd: project, shell: true, stdio: ['inherit', 2, 2] }).status === 0

function isInstalled() {
  const installed = at('node_modules/.installed-lock')
  return existsSync(installed) && readFileSync(installed).equals(readFileSync(at('package-lock.json')))
}

/** Returns the Node from the packages, because the machine's own may be too old for the rest. */
function findNode() {
  const packages = readdirSync(at('node_modules')).filter(name => name.startsWith('node-'))
  const own = packages.map(name => at(`node_modules/${name}/bin/node${isWindows ? '.exe' : ''}`)).find(existsSync)
  if (own || Number.parseInt(process.versions.node, 10) >= 24) return own || process.execPath
  console.error('The packages bring no Node for this kind of computer: install Node 24, then start again.')
  process.exit(1)
}

function installPrograms() {
  const needed = {
    chromium: ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'],
    perl: ['perl'],
    procps: ['ps'],
    zenity: ['zenity'],
    'xdg-utils': ['xdg-open'],
  }
  const folders = process.env.PATH.split(delimiter)
  const has = program => folders.some(folder => existsSync(join(folder, program)))
  const missing = Object.keys(needed).filter(name => !needed[name].some(has))
  if (!missing.length) return
  const install = `apt-get install -y -qq ${missing.join(' ')}`
  const asRoot = process.getuid() ? 'sudo ' : ''
  if (has('apt-get') && (!asRoot || (has('sudo') && (process.stdin.isTTY || run('sudo -n true 2>/dev/null'))))) {
    console.error(`Installing ${missing.join(' ')}… If your system is installing updates, this waits for them.`)
    // The update also fails if any package source is gone, which the installation may not need.
    const quietly = `${asRoot}env DEBIAN_FRONTEND=noninteractive ${install} -o DPkg::Lock::Timeout=3600 >/dev/null`
    if (run(`${asRoot}apt-get update -qq; ${quietly}`)) return
  }
  console.error(
    `These programs are missing and could not be installed: ${missing.join(' ')}. Install them with your system's package manager (on Debian: sudo ${install}), then run this again.`,
  )
  process.exit(1)
}
