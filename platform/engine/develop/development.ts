/*
 * Turns a style's model and the measured light of a photograph into develop settings, and applies
 * such settings to a JPEG by exchanging its colour profile, so no pixel is computed anew. Light
 * comes from the thumbnail, the shown picture or a RAW file beside an export. Measured light and
 * finished profiles stay in two maps shared by all calls, which drop their oldest entries when
 * full.
 */
import { readable } from '../folders/readable.ts'
import { exposureOf, lightOf, type Seen } from '../pictures/find/lightSeen.ts'
import { measureLight } from '../pictures/pictures.ts'
import { isRaw } from '../pictures/read/extension.ts'
import { filesOf, type ImageRow, type Source } from '../records/images.ts'
import { pictureOf, readStored } from '../scan/pictureOf.ts'
import type { Tools } from '../scan/stage.ts'
import { colourDeveloper } from './colour.ts'
import { profileOfJpeg, withProfile } from './jpeg.ts'
import { FINE, profileOf, toLinearSrgb } from './profile.ts'
import type { DevelopSettings } from './settings.ts'
import { type StyleModel, settingsFor } from './style.ts'
import { modelOf } from './styles.ts'

const LIGHTS_KEPT = 50_000
const PROFILES_KEPT = 200

export async function settingsForImage(engine: Tools, image: ImageRow, model: StyleModel): Promise<DevelopSettings> {
  // The later spread wins, so values measured in the RAW file replace those of the thumbnail. If
  // there is no such file, spreading undefined adds nothing.
  return settingsFor(model, { ...(await lightOfImage(engine, image)), ...(await lightBesideExport(engine, image)) })
}

/**
 * Returns the picture as a browser shows it in a style. Returns undefined if the style has not learned anything yet.
 */
export async function developPicture(
  engine: Tools,
  image: ImageRow,
  styleId: string,
  jpeg: Uint8Array,
  fineness = FINE,
): Promise<Uint8Array | undefined> {
  const model = modelOf(engine.database, styleId)
  // The RAW file beside an export is not consulted here, because the settings are applied to the
  // shown picture itself.
  return model && applySettings(jpeg, settingsFor(model, await lightOfImage(engine, image, jpeg)), fineness)
}

export function applySettings(jpeg: Uint8Array, settings: DevelopSettings, fineness = FINE): Uint8Array {
  const own = profileOfJpeg(jpeg)
  // The picture's own profile belongs to the key because the new profile is built on top of it:
  // the same settings give another result for another profile. In latin1 each byte becomes one
  // character, so different profiles never share a key.
  const key = [fineness.nodes, JSON.stringify(settings), own.toString('latin1')].join()
  const known = profiles.get(key)
  if (known) return withProfile(jpeg, known)
  const [meaning, develop] = [toLinearSrgb(own), colourDeveloper(settings)]
  const profile = profileOf(colour => develop(meaning(colour)), fineness)
  return withProfile(jpeg, keep(profiles, key, profile, PROFILES_KEPT))
}
const profiles = new Map<string, Buffer>()

/** Measures the light in the photograph's thumbnail, which is the fastest. Until that exists, `shown` is used. */
async function lightOfImage(engine: Tools, image: ImageRow, shown?: Uint8Array): Promise<Seen> {
  // The last part changes once findings exist. Light measured from a substitute picture is then no
  // longer found, and the thumbnail is measured.
  const key = `${image.id} ${image.stamp} ${!!image.findings}`
  const known = lights.get(key)
  if (known) return known
  const { thumb } = engine.previews.files(image.project, image.id)
  const small = image.findings ? await readStored(thumb).catch(() => undefined) : undefined
  const picture = small ?? shown ?? (await pictureOf(engine, image, 'thumb'))!.jpeg
  const source: Source | undefined = image.source ? JSON.parse(image.source) : undefined
  const taken = image.shot ? exposureOf(JSON.parse(image.shot), source?.balance) : {}
  // Exposure data from the shot overrides measured values of the same name.
  return keep(lights, key, { ...(await lightOf(picture)), ...taken }, LIGHTS_KEPT)
}
const lights = new Map<string, Seen>()

/** Measures the light in the RAW file if an export is shown: that has been edited already. Otherwise returns undefined. */
async function lightBesideExport({ projects }: Tools, image: ImageRow): Promise<Seen | undefined> {
  const { rawOfExport: metadata }: Partial<Source> = JSON.parse(image.source ?? '{}')
  const raw = metadata && filesOf(projects.get(image.project).attributes.path, image).find(({ path }) => isRaw(path))
  if (!raw) return undefined
  // The suffix keeps this entry apart from the one of lightOfImage, which ends in true or false in
  // the same map.
  const key = `${image.id} ${image.stamp} RAW`
  const known = lights.get(key)
  if (known) return known
  const light = await measureLight({ file: readable(raw.path), metadata })
  // A problem is not kept, so the next call tries the file again.
  return 'problem' in light ? undefined : keep(lights, key, light, LIGHTS_KEPT)
}

function keep<Value>(known: Map<string, Value>, key: string, value: Value, most: number): Value {
  known.set(key, value)
  // A Map lists its keys in the order they were first added, so the first is the oldest, however
  // often it was read. One removal is enough, as a call adds at most one entry.
  if (known.size > most) known.delete(known.keys().next().value!)
  return value
}
