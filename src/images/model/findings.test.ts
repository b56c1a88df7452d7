/*
 * Checks how engine results become changes keyed by image id, and which inputs are skipped or
 * refused.
 */
import { expect, test } from 'vitest'
import { duplicateFindings, sceneFindings } from './findings.ts'

/**
 * `scene_id` is unknown so that cases can pass a number or null despite the declared type.
 */
const result = (asset: string | undefined, scene_id: unknown) => ({
  type: 'scene' as const,
  id: 'r',
  attributes: { scene_id: scene_id as string, focus_score: 0 },
  relationships: asset ? { asset: { data: { type: 'asset', id: asset } } } : undefined,
})
const group = (id: string, members: string[]) => ({
  type: 'duplicate_group',
  id,
  attributes: { primary_asset_id: members[0], member_asset_ids: members },
})

test('results without an image or a scene are left out; ids come without dashes', () => {
  const found = sceneFindings([result('a-1', 3), result(undefined, '4'), result('b', null)])
  expect([...found.keys()]).toEqual(['a1'])
  expect(found.get('a1')).toMatchObject({ sceneId: '3', focusScore: null })
})

test('an image that leaves a group loses it, unless it is also named as a member', () => {
  // `b` is both removed and a member; groups are entered after removals, so membership wins. The 7
  // is skipped because it is no string.
  const found = duplicateFindings([group('g', ['a', 'b'])], ['b', 'c', 7])!
  expect(found.get('a')).toMatchObject({
    duplicateGroupId: 'g',
    isDuplicatePrimary: true,
    duplicateMemberAssetIds: ['a', 'b'],
  })
  expect(found.get('b')).toMatchObject({ duplicateGroupId: 'g', isDuplicatePrimary: false })
  // The key must be present with undefined, or merging would keep the old group.
  expect(found.get('c')).toHaveProperty('duplicateGroupId', undefined)
  expect(duplicateFindings([{ type: 'duplicate_group', id: 'g', attributes: {} }])).toBeNull()
})
