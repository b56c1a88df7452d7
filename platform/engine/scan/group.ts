import { ProjectStatus } from '../contract.ts'
import { limitsOf } from '../records/duplicateLimits.ts'
import { asResource } from '../records/projects.ts'
import { closedEyesPenaltyOf } from '../records/settings.ts'
import { inSlices } from '../turns.ts'
import type { Grouping } from './grouping.ts'
import { keepScenes } from './scenes.ts'
import { reach, type Scan } from './stage.ts'

/**
 * Finds near-duplicates, people and the scenes that are still missing. `again` says that the project is already
 * complete.
 */
export async function group(scan: Scan, again = false): Promise<void> {
  const { engine, project, signal } = scan
  const { database, duplicates, events, previews, projects, settings, workshop } = engine
  const tuning = {
    closedEyesPenalty: closedEyesPenaltyOf(settings),
    duplicates: limitsOf(settings),
  }
  const known = database.get('select 1 from projects where id = ? and grouped = 1', project.id)
  database.run('update projects set grouped = 2 where id = ? and grouped = 0', project.id)
  const found =
    known && !again
      ? undefined
      : await workshop.beside('groupProject', { database: database.file, project: project.id, ...tuning })
  signal.throwIfAborted()

  if (found) {
    await keepScenes(scan, found.scenes)
    await previews.forgetCover(project.id) // a better cover may have been found
  }
  if (!again) {
    reach(scan, ProjectStatus.Scenes, 'scenes')
    reach(scan, ProjectStatus.PreEdit, 'pre_edit')
  }
  if (found) {
    duplicates.replace(project.id, found.duplicates)
    await keepPeople(scan, found)
    database.run('update projects set grouped = 1 where id = ? and grouped = 2', project.id)
  }
  const meta = { project_id: project.id }
  events.send('duplicate_groups_ready', { data: null, included: duplicates.list(project.id), meta })
  if (again) return
  reach(scan, ProjectStatus.Duplicates, 'duplicates')
  if (!project.attributes.shoot_type) {
    // Pictures do not show what type of shoot it is, and the photographer should not have to confirm a guess.
    projects.change(project, { shoot_type: 'unknown' })
    events.send('project_shoot_type_classified', { data: asResource(project) })
  }
  reach(scan, ProjectStatus.People, 'people')
}

async function keepPeople({ engine: { database }, project, signal }: Scan, { people, faces }: Grouping): Promise<void> {
  database.note(() => {
    // People with names stay, even if none of their photographs is there. A name may have been given a moment ago.
    database.run('delete from people where project = ? and name is null', project.id)
    for (const { id, name, displayFace } of people)
      database.run(
        `insert into people (id, project, name, display_face) values (?, ?, ?, ?)
          on conflict do update set display_face = excluded.display_face`,
        id,
        project.id,
        name,
        displayFace,
      )
  })
  await inSlices(faces, signal, slice =>
    database.note(() => {
      for (const [face, person] of slice) database.run('update faces set person = ? where id = ?', person, face)
    }),
  )
}
