import type { MessageId } from '../../ui/locales/messages.ts'

export type ProfileAuthor = 'orvelle' | 'artist' | 'user'

const STANDARD_FROM = 6000
const MASTER_FROM = 15_000

/** Returns the size class of a personal style, by the number of images that it has learned from. */
export function personalStyleSize(imageCount: number): 'starter' | 'standard' | 'master' {
  if (imageCount < STANDARD_FROM) return 'starter'
  return imageCount < MASTER_FROM ? 'standard' : 'master'
}

interface Badge {
  label: MessageId
  /** The name of a colour of the theme. */
  colour: string
}
const preparing: Badge = { label: 'profiles.profileBox.status.preparing', colour: 'shadyLady' }
const training: Badge = { label: 'profiles.profileBox.status.training', colour: 'shadyLady' }
const uploading: Badge = { label: 'profiles.profileBox.status.uploading', colour: 'shadyLady' }
const personal: Badge = { label: 'profiles.profileBox.styleType.personal', colour: 'tieke' }

/** Badges, keyed by the status of a style in the making or by the kind of a finished one. */
export const profileBadges = {
  incomplete: { label: 'profiles.profileBox.status.incomplete', colour: 'robotFriend' },
  submitted: preparing,
  resubmitted: preparing,
  preprocessing: preparing,
  reprocessing: preparing,
  training,
  retraining: training,
  uploading,
  reuploading: uploading,
  failed: { label: 'profiles.profileBox.status.failed', colour: 'voltorb' },
  starter: personal,
  standard: personal,
  master: personal,
  orvelle: { label: 'profiles.profileBox.styleType.core', colour: 'stealthBomber' },
  artist: { label: 'profiles.profileBox.styleType.artist', colour: 'pikachu' },
} satisfies Record<string, Badge>

const socialSites = ['facebook', 'tiktok', 'instagram', 'youtube'] as const
export type SocialLinks = Partial<Record<(typeof socialSites)[number] | 'web', string>>

/** Returns an artist's links, keyed by site. The later one counts when two lead to the same site. */
export function normaliseSocialLinks(links: readonly string[] = []): SocialLinks {
  return Object.fromEntries(links.map(link => [socialSites.find(site => link.includes(`${site}.com`)) ?? 'web', link]))
}
