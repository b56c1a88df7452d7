/*
 * Checks how flags get from the cloud service to the page and the engine, and how payloads and
 * overrides shape them. The first test runs the real client against a cloud that `beforeAll`
 * starts; the others pass values straight to the functions. The client, and the modules that
 * import it, are loaded inside the tests, after that cloud has started.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { toggle } from '../../../platform/cloud/flags.ts'
import { startCloudForPage } from '../cloud/testing.ts'
import { mergeFlagOverrides } from './overrides.ts'
import { onboardingChecklistSchema, parseFlagPayload, quickIngestSchema, shootTypeFeaturesSchema } from './payloads.ts'

let cloud: Awaited<ReturnType<typeof startCloudForPage>>
beforeAll(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  cloud = await startCloudForPage()
})
afterAll(() => cloud.end())

test('flags are off until the service answers, and stay as they were while it is away', async () => {
  const { featureFlagClient } = await import('./client.ts')
  const { getFlagPayload, isFeatureEnabled, waitForFeatureFlags } = await import('./flags.ts')
  expect(isFeatureEnabled('quickIngest')).toBe(false)
  featureFlagClient.start({ properties: {} })
  await waitForFeatureFlags()
  expect(['quickIngest', 'demoMode', 'unheard'].map(isFeatureEnabled)).toEqual([true, false, false])
  expect(getFlagPayload('featurePrototypes')).toEqual(['*'])

  cloud.trouble({ unreachable: true })
  // The refresh resolves although the service is away: the failure lands in `error`, and the
  // former toggles stay.
  await featureFlagClient.refresh()
  expect([isFeatureEnabled('quickIngest'), featureFlagClient.getSnapshot().error]).toEqual([true, expect.any(Error)])
  featureFlagClient.stop()
})

test('the engine gets the enabled flags, with their payloads where it wants them', async () => {
  const { flagsForEngine } = await import('./workflows.ts')
  const flags = {
    quickIngest: { sessionGapMinutes: 90 },
    shootTypeFeatures: { wedding: {} },
    darkMode: true,
    demoMode: false,
    cap: 5,
  }
  const toggles = Object.entries(flags).map(([name, value]) => toggle(name, value))
  // `demoMode` is off and drops out. `shootTypeFeatures` goes by name despite its payload, and
  // `cap` arrives as the text '5' because `payloadOf` parses JSON payloads alone.
  const expected = [{ quickIngest: { sessionGapMinutes: 90 } }, 'shootTypeFeatures', 'darkMode', { cap: '5' }]
  expect(flagsForEngine(toggles)).toEqual(expected)
})

test.each([
  ['fits', { type: 'json', value: '{"sessionGapMinutes":90}' }, 90],
  ['is missing', undefined, 120],
  ['is broken', { type: 'json', value: '{' }, 120],
  ['does not fit', { type: 'json', value: '{"sessionGapMinutes":-1}' }, 120],
  ['is another kind of value', { type: 'string', value: '90' }, 120],
] as const)('a payload that %s', (_, payload, sessionGapMinutes) => {
  // The default of 120 sits on a field, so `defaultOf` gets it by parsing `{}`. The text '90' is
  // not converted to a number, so it ends at the default too.
  expect(parseFlagPayload(quickIngestSchema, payload)).toEqual({ sessionGapMinutes })
})

test('defaults that are more than fields', () => {
  expect(parseFlagPayload(onboardingChecklistSchema, undefined).entryIds).toHaveLength(4)
  expect(Object.keys(parseFlagPayload(shootTypeFeaturesSchema, undefined))).toEqual(['wedding', 'event'])
})

test('overrides take the place of flags, and add those that the service does not know', () => {
  const toggles = [toggle('a', { x: 1 }), toggle('b', true), toggle('c', true)]
  const overrides = { d: { enabled: true }, a: { enabled: true }, b: { enabled: false, variant: { name: 'v' } } }
  // `a` keeps its own variant because its override has none; `b` loses the variant `v` because it
  // is switched off.
  const merged = mergeFlagOverrides(toggles, overrides)
  expect(merged.map(({ name, enabled, variant }) => `${name} ${enabled} ${variant.name}`)).toEqual([
    'a true payload',
    'b false disabled',
    'c true disabled',
    'd true disabled',
  ])
})
