/*
 * Gives views the icon and the translated name of a category of shoot, a list of shoot types for
 * menus, and a label with an icon that can shrink.
 */
import {
  Baby,
  BriefcaseBusiness,
  CircleDashed,
  CircleUserRound,
  Gem,
  GraduationCap,
  Heart,
  HeartHandshake,
  House,
  type LucideIcon,
  Music,
  PartyPopper,
  PawPrint,
  ScanFace,
  Shapes,
  Sparkles,
  Trees,
  Trophy,
  UsersRound,
} from 'lucide-react'
import type { ReactNode } from 'react'
import type { Translate } from '../../ui/locales/useTranslation.ts'
import { type ShootType, type ShootTypeCategory, shootTypeMessageIds, shootTypes } from '../model/shootTypes.ts'

/**
 * The `Record` type demands an entry for each category, so adding a category without an icon fails
 * to compile.
 */
const icons: Record<ShootTypeCategory, LucideIcon> = {
  wedding: Gem,
  sports: Trophy,
  portrait: CircleUserRound,
  family: UsersRound,
  maternity: Heart,
  newborn: Baby,
  couples: HeartHandshake,
  senior: GraduationCap,
  pet: PawPrint,
  event: PartyPopper,
  commercial: BriefcaseBusiness,
  headshot: ScanFace,
  concert: Music,
  dance: Sparkles,
  real_estate: House,
  wildlife: Trees,
  other: Shapes,
  uncategorized: CircleDashed,
}

export const shootTypeIconOf = (category: ShootTypeCategory): LucideIcon => icons[category]
export const shootTypeLabelOf = (category: ShootTypeCategory, t: Translate): string =>
  t(shootTypeMessageIds[category]) as string

/** Returns the types of shoots for menus, sorted by name. */
export function localizedShootTypes(t: Translate, locale: string): (ShootType & { label: string })[] {
  // The order of letters depends on the language: "ä" sorts near "a" in German but after "z" in
  // Swedish.
  const { compare } = new Intl.Collator(locale)
  // `map` makes a new array, so the shared list is not reordered, and sorting has to wait for the
  // translated labels.
  return shootTypes
    .map(type => ({ ...type, label: shootTypeLabelOf(type.quorrin, t) }))
    .sort((a, b) => compare(a.label, b.label))
}

/** A label that is shortened when space is tight. */
export function TruncatedIconLabel({ icon, label }: { icon: ReactNode; label: ReactNode }) {
  // Flex items do not shrink below their content by default, so without `min-w-0` the text would
  // not be cut.
  return (
    <span className="flex min-w-0 items-center gap-2">
      {icon}
      <span className="truncate">{label}</span>
    </span>
  )
}
