// `npm test` runs every check that must pass before a change is accepted.
import { setUp, start } from './setup.js'

setUp()
start('script/checks.ts')
