import type { Answer } from '../../../platform/engine/contract.ts'

/** For trying the highlights without an engine that finds them; its ids match no image. */
export const shootHighlightsSample: Answer<'listHighlights'> = {
  data: {
    type: 'project',
    id: '00000000000000000000000000000001',
    attributes: {
      undesirable_floor: -2.25,
      enabled: true,
      total_scene_count: 412,
      scored_scene_count: 397,
      eligible_scene_count: 388,
      dropped_scene_count: 9,
    },
  },
  included: [group('a', 3), group('b', 2)],
}

function group(digit: string, size: number) {
  const members = Array.from({ length: size }, (_, n) => `${digit.repeat(31)}${n}`)
  return {
    type: 'highlight_group' as const,
    id: digit.repeat(32),
    attributes: { primary_asset_id: members[0]!, member_asset_ids: members },
  }
}
