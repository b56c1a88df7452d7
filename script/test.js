// `npm test`: everything that must hold before a change is taken.
import { setUp, start } from './setup.js'

setUp()
start('script/checks.ts')
