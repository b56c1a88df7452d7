import type { DuplicateGroupResource } from '../contract.ts'
import type { Events } from '../events.ts'
import type { ImageGroup } from '../pictures/types.ts'
import { Refusal } from '../requests/refusal.ts'
import type { Database } from './database.ts'
import { newId } from './projects.ts'

/** The value of `topped` for images whose stack was dissolved. */
const APART = 0

interface GroupRow {
  id: string
  primary_image: string
  members: string
}

/**
 * Stacks of near-duplicates, as the scan found them and the photographer changed them. The scan finds them anew again
 * and again, so the photographer's decisions are kept with the images, in `topped`, and applied to each new result. How
 * alike duplicates must be is set in `pictures/group/gates.ts`.
 */
export class Duplicates {
  #database: Database
  #events: Events

  constructor(database: Database, events: Events) {
    this.#database = database
    this.#events = events
  }

  list(project: string): DuplicateGroupResource[] {
    return this.#database
      .all<GroupRow>('select * from duplicate_groups where project = ? order by rowid', project)
      .map(asGroup)
  }
  get(project: string, id: string): DuplicateGroupResource {
    const row = this.#database.get<GroupRow>('select * from duplicate_groups where id = ? and project = ?', id, project)
    if (!row) throw new Refusal(404, 'This group does not exist')
    return asGroup(row)
  }

  /**
   * Replaces the stacks found before. A stack that is found again keeps its id, even if some of its images have
   * changed.
   */
  replace(project: string, found: ImageGroup[]): void {
    this.#database.note(() => {
      const decided = new Map(
        this.#database
          .all<{ id: string; topped: number }>(
            'select id, topped from images where project = ? and topped is not null',
            project,
          )
          .map(({ id, topped }) => [id, topped]),
      )
      const former = new Map(
        this.list(project).flatMap(({ id, attributes }) =>
          attributes.member_asset_ids.map((member): [string, string] => [member, id]),
        ),
      )
      const ids = new Set<string>()
      this.#database.run('delete from duplicate_groups where project = ?', project)
      for (const group of found) {
        const members = group.members.filter(id => decided.get(id) !== APART)
        if (members.length < 2) continue
        const chosenAt = (id: string) => decided.get(id) ?? (id === group.primary ? 1 : 0)
        const primary = members.reduce((top, id) => (chosenAt(id) > chosenAt(top) ? id : top))
        const id = members.map(member => former.get(member)).find(known => known && !ids.has(known)) ?? newId()
        ids.add(id)
        this.#database.run(
          'insert into duplicate_groups (id, project, primary_image, members) values (?, ?, ?, ?)',
          ...[id, project, primary, JSON.stringify(members)],
        )
      }
    })
  }

  setPrimary(group: DuplicateGroupResource, image: string): void {
    this.#database.change(() => {
      this.#database.run('update duplicate_groups set primary_image = ? where id = ?', image, group.id)
      this.#database.run('update images set topped = ? where id = ?', Date.now(), image)
    })
    this.#sendUpdate({ ...group, attributes: { ...group.attributes, primary_asset_id: image } }, [])
  }

  /** Dissolves a stack for good: its images stay single. */
  dissolve(group: DuplicateGroupResource): void {
    this.#database.change(() => {
      for (const id of group.attributes.member_asset_ids)
        this.#database.run('update images set topped = ? where id = ?', APART, id)
      this.#remove(group)
    })
  }

  #remove({ id, attributes }: DuplicateGroupResource): void {
    this.#database.run('delete from duplicate_groups where id = ?', id)
    this.#events.send('duplicate_group_deleted', {
      data: { type: 'duplicate_group', id, attributes: { asset_ids: attributes.member_asset_ids } },
    })
  }

  /** Removes images from their stacks. A stack needs two images. */
  leave(project: string, images: string[]): void {
    const gone = new Set(images)
    for (const group of this.list(project)) {
      const members = group.attributes.member_asset_ids.filter(id => !gone.has(id))
      const left = group.attributes.member_asset_ids.filter(id => gone.has(id))
      if (!left.length) continue
      if (members.length < 2) {
        this.#remove(group)
        continue
      }
      const primary = gone.has(group.attributes.primary_asset_id) ? members[0]! : group.attributes.primary_asset_id
      this.#database.run(
        'update duplicate_groups set primary_image = ?, members = ? where id = ?',
        primary,
        JSON.stringify(members),
        group.id,
      )
      this.#sendUpdate({ ...group, attributes: { primary_asset_id: primary, member_asset_ids: members } }, left)
    }
  }

  #sendUpdate({ id, attributes }: DuplicateGroupResource, removed: string[]): void {
    this.#events.send('duplicate_group_updated', {
      data: { type: 'duplicate_group', id, attributes: { ...attributes, removed_asset_ids: removed } },
    })
  }
}

function asGroup({ id, primary_image, members }: GroupRow): DuplicateGroupResource {
  return {
    type: 'duplicate_group',
    id,
    attributes: { primary_asset_id: primary_image, member_asset_ids: JSON.parse(members) },
  }
}
