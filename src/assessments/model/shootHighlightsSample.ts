import type { Answer } from '../../../platform/engine/contract.ts'
import type { Asset } from '../../images/model/image.ts'
import { FirstPassPlusAssessmentType as Class } from '../../images/model/verdict.ts'

type Highlights = Answer<'listHighlights'>

/** Sample highlights for an engine that cannot find any. Their ids match no image. */
export const shootHighlightsSample: Highlights = {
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
  return highlightGroup(digit.repeat(32), members)
}

const GROUP_SIZE = 3
/** Makes up highlights from the best images of a shoot: every third one is promoted, and represents the next two. */
export function madeUpHighlights(images: Iterable<Pick<Asset, 'id' | 'sceneId' | 'firstPassPlusResult'>>): Highlights {
  const best: string[] = []
  const scenes = new Set<string>()
  for (const { id, sceneId, firstPassPlusResult } of images) {
    if (sceneId) scenes.add(sceneId)
    if (firstPassPlusResult?.assessmentType === Class.best) best.push(id)
  }
  if (!best.length) return shootHighlightsSample
  const eligible = Math.min(best.length, scenes.size)
  const { data } = shootHighlightsSample
  return {
    data: {
      ...data,
      attributes: {
        ...data.attributes,
        total_scene_count: scenes.size,
        scored_scene_count: scenes.size,
        eligible_scene_count: eligible,
        dropped_scene_count: scenes.size - eligible,
      },
    },
    included: Array.from({ length: Math.ceil(best.length / GROUP_SIZE) }, (_, n) =>
      highlightGroup(`shoot-highlights-fixture-group-${n}`, best.slice(n * GROUP_SIZE, (n + 1) * GROUP_SIZE)),
    ),
  }
}

function highlightGroup(id: string, members: readonly string[]) {
  const attributes = { primary_asset_id: members[0]!, member_asset_ids: [...members] }
  return { type: 'highlight_group' as const, id, attributes }
}
