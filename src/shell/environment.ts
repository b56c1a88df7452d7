import { randomBytes, randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import packageJson from '../../package.json' with { type: 'json' }
import type { CloudAddresses } from '../../platform/cloud/contract.ts'
import { versionsFolder } from './versions.ts'

// Reads the settings file beside the program, not in the current folder, which may belong to somebody else. Existing
// environment variables win.
const settings = path.join(path.dirname(versionsFolder), '.env')
if (existsSync(settings)) process.loadEnvFile(settings)
const env = process.env

// ------------------------------------------------------------------------------------------ the build

export const TIER_BUNDLE_IDS = {
  production: 'com.orvelle.tessary',
  internal: 'com.orvelle.tessary.internal',
  development: 'com.orvelle.tessary.dev',
} as const
type BuildType = keyof typeof TIER_BUNDLE_IDS

const wantedType = env.TESSARY_BUILD_TYPE ?? ''
export const buildType = (Object.hasOwn(TIER_BUNDLE_IDS, wantedType) ? wantedType : 'production') as BuildType
export const isProdMode = buildType === 'production'
export const isInternalBuild = buildType === 'internal'
export const isDevBuild = buildType === 'development'
export const isDevMode = false as boolean
export const isCrashReportingEnabled = isProdMode
export const buildTypeForQuorrin = { production: 'PROD_BUILD', internal: 'INTERNAL_BUILD', development: 'DEV_BUILD' }[
  buildType
]
export const bundleId: string = TIER_BUNDLE_IDS[buildType]
export const version: string = packageJson.version
/** The name of an experimental build for some photographers, such as "orvelleRaw". */
export const prototypeName = env.TESSARY_PROTOTYPE_NAME ?? ''
export const quorrinVersion = '7.228.0'
export const protocol = 'orvelletessary'
/** The host of the maker's cloud. A build without one brings its own cloud; see cloud.ts. */
export const cloudHost = '' as string
/**
 * The public key that signs updates for this build: Ed25519, as SPKI in base64. For builds without one, see cloud.ts.
 */
export const updateKey = '' as string

// ------------------------------------------------------------------------------------------ this run

export const applicationName = env.INSTANCE_NAME || bundleId
export const runId: string = randomUUID()
export const isDebugBuild = env.DEBUG_BUILD === 'true'
export const isBenchmarkTest = env.BENCHMARK_TEST === 'true'
export const openDevtools = env.OPEN_DEVTOOLS === 'true'
export const ALLOW_APP_UPDATES =
  env.ALLOW_APP_UPDATES !== 'false' && !isDebugBuild && !isBenchmarkTest && bundleId !== 'com.orvelle.tessary.pr'

/** The system whose conventions the interface follows. TESSARY_PLATFORM changes it for tests. Paths ignore it. */
const conventions = { macOS: 'macOS', darwin: 'macOS', windows: 'windows' }[env.TESSARY_PLATFORM ?? '']
export const platform = (conventions ?? (process.platform === 'darwin' ? 'macOS' : 'windows')) as 'macOS' | 'windows'
export const isMac = platform === 'macOS'
export const isWindows = !isMac

/** The secret that every request to the engine must contain. Only this process, the page and some tools know it. */
export const quorrinSecret = env.QUORRIN_SECRET || randomBytes(24).toString('base64url')
export let quorrinPort = resolveQuorrinPort({ envPort: env.QUORRIN_PORT, bundleId, isDevMode })

// ------------------------------------------------------------------------------------------ services and files

export const QUORRIN_AWS_ENVIRO = env.QUORRIN_AWS_ENVIRO || 'api.orvelle.example'
export const QUORRIN_EDIT_SERVICES_BASE_URL = env.QUORRIN_EDIT_SERVICES_BASE_URL || 'https://api.orvelle.example'
export const QUORRIN_EDIT_RESOURCES_BASE_URL =
  env.QUORRIN_EDIT_RESOURCES_BASE_URL || 'https://edit-resources.orvelle.example'
export const ARTIFACTS_BASE_URL = env.ARTIFACTS_BASE_URL || 'https://artifacts.orvelle.example'
export const ARTIFACTS_AUTH_TOKEN = env.ARTIFACTS_AUTH_TOKEN || undefined
/** If undefined, the cloud provides this. */
export const TESSARY_APP_CONFIG_ENDPOINT = env.TESSARY_APP_CONFIG_ENDPOINT || undefined
/** The update servers of builds for a limited audience. All others get updates from the cloud. */
export const updateServers = {
  staging: env.STAGING_UPDATES_URL || 'https://staging-downloads.orvelle.example',
  releaseCandidate: env.RELEASE_CANDIDATE_UPDATES_URL || 'https://candidate-downloads.orvelle.example',
  prototype: env.PROTOTYPE_UPDATES_URL || 'https://prototype-downloads.orvelle.example',
}

export const programDirectory = path.resolve(path.dirname(fileURLToPath(import.meta.url)), '../..')
export const pageDirectory = path.join(programDirectory, 'dist', 'page')
const resourceDirectory = path.join(programDirectory, 'resources')
export const binaryDirectory = path.join(
  resourceDirectory,
  'quorrin',
  `${process.platform === 'darwin' ? 'mac' : 'win'}-${process.arch}`,
)

// ------------------------------------------------------------------------------------------ what the page receives

export const rendererRuntimeEnvironment = {
  highlightThumbRed: env.HIGHLIGHT_THUMB_RED === 'true',
  isBenchmarkTest,
  isArm64: process.arch === 'arm64',
  isMac,
  isWindows,
  platform,
  bundleId,
  quorrinPort,
  quorrinSecret,
  quorrinVersion,
}
/** Changes the port. Call this before the engine starts and before the page receives the port. */
export function moveQuorrinPort(port: number): void {
  quorrinPort = port
  rendererRuntimeEnvironment.quorrinPort = port
}
export type RendererEnvironment = typeof rendererRuntimeEnvironment &
  CloudAddresses & { areCrashesReported: boolean; hasTitleBar: boolean }
/** In the page, `runId` changes with each load, and `isArm64` is a function. */
export type PageEnvironment = Omit<RendererEnvironment, 'isArm64'> & { isArm64(): boolean; runId: string }

export function resolveQuorrinPort(given: {
  envPort: string | undefined
  bundleId: string
  isDevMode: boolean
}): number {
  const wanted = Number(given.envPort || Number.NaN)
  if (Number.isInteger(wanted) && wanted >= 1024 && wanted <= 65535) return wanted
  const id = given.bundleId.toLowerCase()
  if (given.isDevMode && id === TIER_BUNDLE_IDS.development) return 33006
  if (id === TIER_BUNDLE_IDS.production) return 33003
  if (id === TIER_BUNDLE_IDS.internal) return 33004
  if (id === TIER_BUNDLE_IDS.development) return 33005
  let hash = 2166136261
  for (let at = 0; at < id.length; at++) hash = Math.imul(hash ^ id.charCodeAt(at), 16777619)
  return 33100 + ((hash >>> 0) % 100)
}
