/*
 * Defines the known types of shoots once and derives the rest from that list: the key type, the
 * categories and the message shown for each. Two extra categories stand beside the engine's types.
 * The message table also serves at run time as the list of valid categories, against which a
 * project's free-form type is checked.
 */
import type { PlainMessageId } from '../../ui/locales/messages.ts'

/** The types of shoots that the engine distinguishes: their name in statistics, and the engine's own name. */
export const shootTypes = [
  { value: 'Wedding', quorrin: 'wedding' },
  { value: 'Sport', quorrin: 'sports' },
  { value: 'Portrait', quorrin: 'portrait' },
  { value: 'Family', quorrin: 'family' },
  { value: 'Maternity', quorrin: 'maternity' },
  { value: 'Newborn', quorrin: 'newborn' },
  { value: 'Couples', quorrin: 'couples' },
  { value: 'Senior', quorrin: 'senior' },
  { value: 'Pet', quorrin: 'pet' },
  { value: 'Event', quorrin: 'event' },
  { value: 'Commercial', quorrin: 'commercial' },
  { value: 'Headshot', quorrin: 'headshot' },
  { value: 'Concert', quorrin: 'concert' },
  { value: 'Dance', quorrin: 'dance' },
  { value: 'Real Estate', quorrin: 'real_estate' },
  { value: 'Wildlife', quorrin: 'wildlife' },
] as const
export type ShootType = (typeof shootTypes)[number]
/**
 * Stays a union of literal names because the list is declared `as const`; without that it would
 * widen to `string`.
 */
type ShootTypeKey = ShootType['quorrin']

export const shootTypeCategoryOther = 'other'
export const shootTypeCategoryUncategorized = 'uncategorized'
export type ShootTypeCategory = ShootTypeKey | typeof shootTypeCategoryOther | typeof shootTypeCategoryUncategorized

/**
 * The `Record` type makes a new entry in `shootTypes` a compile error until it has a message here.
 */
export const shootTypeMessageIds: Record<ShootTypeCategory, PlainMessageId> = {
  wedding: 'common.shootType.wedding',
  sports: 'common.shootType.sport',
  portrait: 'common.shootType.portrait',
  family: 'common.shootType.family',
  maternity: 'common.shootType.maternity',
  newborn: 'common.shootType.newborn',
  couples: 'common.shootType.couples',
  senior: 'common.shootType.senior',
  pet: 'common.shootType.pet',
  event: 'common.shootType.event',
  commercial: 'common.shootType.commercial',
  headshot: 'common.shootType.headshot',
  concert: 'common.shootType.concert',
  dance: 'common.shootType.dance',
  real_estate: 'common.shootType.realEstate',
  wildlife: 'common.shootType.wildlife',
  other: 'common.shootType.other',
  uncategorized: 'common.shootType.uncategorized',
}

/** Returns the category under which the projects home lists a type of shoot. Unknown types are uncategorized. */
export function shootTypeCategoryOf(shootType: string | undefined): ShootTypeCategory {
  // `Object.hasOwn` ignores inherited keys, so "constructor" is uncategorized. The match is exact:
  // "real_estate" passes, "Real Estate" does not.
  return shootType && Object.hasOwn(shootTypeMessageIds, shootType)
    ? (shootType as ShootTypeCategory)
    : shootTypeCategoryUncategorized
}
