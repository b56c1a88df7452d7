import type { DuplicateGroupResource } from './contract.ts'
import type { Database } from './database.ts'
import type { Events } from './events.ts'
import { Refusal } from './refusal.ts'

interface GroupRow {
  id: string
  project: string
  primary_image: string
  members: string
}

/** Groups of near-duplicates, as the scan found them and the user changed them since. */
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

  setPrimary(group: DuplicateGroupResource, image: string): void {
    this.#database.run('update duplicate_groups set primary_image = ? where id = ?', image, group.id)
    this.#tell({ ...group, attributes: { ...group.attributes, primary_asset_id: image } }, [])
  }

  dissolve({ id, attributes }: DuplicateGroupResource): void {
    this.#database.run('delete from duplicate_groups where id = ?', id)
    this.#events.send('duplicate_group_deleted', {
      data: { type: 'duplicate_group', id, attributes: { asset_ids: attributes.member_asset_ids } },
    })
  }

  /** Images that have gone leave their groups; one image alone is none. */
  leave(project: string, images: string[]): void {
    const gone = new Set(images)
    for (const group of this.list(project)) {
      const members = group.attributes.member_asset_ids.filter(id => !gone.has(id))
      const left = group.attributes.member_asset_ids.filter(id => gone.has(id))
      if (!left.length) continue
      if (members.length < 2) {
        this.dissolve(group)
        continue
      }
      const primary = gone.has(group.attributes.primary_asset_id) ? members[0]! : group.attributes.primary_asset_id
      this.#database.run(
        'update duplicate_groups set primary_image = ?, members = ? where id = ?',
        primary,
        JSON.stringify(members),
        group.id,
      )
      this.#tell({ ...group, attributes: { primary_asset_id: primary, member_asset_ids: members } }, left)
    }
  }

  #tell({ id, attributes }: DuplicateGroupResource, removed: string[]): void {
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
