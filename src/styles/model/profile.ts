import type { EngineStyle } from '../../../platform/engine/contract.ts'
import { normaliseSocialLinks, type ProfileAuthor, personalStyleSize, type SocialLinks } from './labels.ts'
import { isPersonal, type ProfileStatus } from './status.ts'

export type PresetType = EngineStyle['preset_type']

/** A trained look: the photographer's own, the maker's, or an artist's. */
export interface Profile {
  id: string
  name: string
  /** An artist's style has one, for statistics. */
  slug?: string
  allowCorrections: boolean
  presetType: PresetType
  /** The size class of a personal style; for others, who made it. */
  type: ReturnType<typeof personalStyleSize> | 'orvelle' | 'artist'
  /** Whether it can be applied. */
  hasModel: boolean
  author: ProfileAuthor
  artistName?: string
  status: ProfileStatus
  /** The number of images that it was trained with. */
  imageCount: number
  createdAt: string
  updatedAt: string
  modelId?: string
  description?: string
  socialLinks: SocialLinks
  correctionCount: number
  modelVersion: number
  modelIsDownloaded?: boolean
  /** Styles of others with a higher number are listed further ahead. */
  sortPriority?: number
  /** Only styles that were made automatically have one. */
  clusterScore?: number
  /** Keeps the camera's white balance, because the photographer's own could not be learned. */
  keepsWhiteBalance: boolean
  /** The folder of its training images, when it cannot be reached. */
  missingFolder?: string
}

const MAKERS = ['Orvelle', 'Brevane']

export function normalizeProfile(style: EngineStyle & { sortPriority?: number }, status: ProfileStatus): Profile {
  const author = isPersonal(style) ? 'user' : MAKERS.includes(style.author!) ? 'orvelle' : 'artist'
  return {
    id: style.id,
    name: style.name,
    slug: style.purchased_preset_slug,
    allowCorrections: style.allow_corrections,
    presetType: style.preset_type || 'colour',
    type: author === 'user' ? personalStyleSize(style.image_count) : author,
    hasModel: !!style.model_id || style.bundled,
    author,
    artistName: author === 'user' ? undefined : style.author,
    status,
    imageCount: style.image_count,
    createdAt: style.created_at,
    updatedAt: style.updated_at,
    modelId: style.model_id ?? undefined,
    description: style.description,
    socialLinks: normaliseSocialLinks(style.links),
    correctionCount: style.correction_count ?? 0,
    modelVersion: style.revision ?? 1,
    modelIsDownloaded: style.model_downloaded,
    sortPriority: style.sortPriority,
    clusterScore: style.cluster_score,
    keepsWhiteBalance: !!style.keeps_white_balance,
    missingFolder: style.missing_folder,
  }
}

export interface ProfileSections {
  personal: Profile[]
  core: Profile[]
  artist: Profile[]
}

/** Sorts presets as lists show them: colour before black and white, then by name. */
export function groupProfilesBySection(profiles: readonly Profile[]): ProfileSections {
  const named = profiles.toSorted((a, b) => {
    const [first, second] = [a.name.toLowerCase(), b.name.toLowerCase()]
    return first < second ? -1 : first > second ? 1 : 0
  })
  const section = (author: ProfileAuthor) =>
    (['colour', 'bw'] as const).flatMap(type =>
      named.filter(profile => profile.author === author && profile.presetType === type),
    )
  return { personal: section('user'), core: section('orvelle'), artist: section('artist') }
}

/** Sorts presets with the best first, to choose one automatically. */
export function sortProfiles(profiles: readonly Profile[], direction: 'asc' | 'desc' = 'desc'): Profile[] {
  const personal = profiles.filter(({ author }) => author === 'user')
  const others = ['artist', 'orvelle'].flatMap(by => profiles.filter(({ author }) => author === by))
  const sorted = [
    ...personal.filter(hasScore).sort((a, b) => b.clusterScore! - a.clusterScore!),
    ...personal
      .filter(profile => !hasScore(profile))
      .sort((a, b) => (a.createdAt < b.createdAt ? 1 : a.createdAt > b.createdAt ? -1 : 0)),
    ...others.sort((a, b) => (b.sortPriority ?? 0) - (a.sortPriority ?? 0)),
  ]
  return direction === 'desc' ? sorted : sorted.reverse()
}
const hasScore = ({ clusterScore }: Profile) => clusterScore !== undefined
