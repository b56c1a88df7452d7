import { randomUUID } from 'node:crypto'
import type { ProjectAttributes, ProjectResource, StyleRef } from '../contract.ts'
import type { Events } from '../events.ts'
import { Refusal } from '../requests/refusal.ts'
import type { Database } from './database.ts'
import { liesIn } from './images.ts'

export interface Project {
  id: string
  attributes: ProjectAttributes
  styles: { primary_style?: StyleRef; warm_styles?: StyleRef[] }
  /** How the page sorts the images, if it has said so. "-" means descending. */
  sort?: string
}

/**
 * All projects, oldest first. They are kept in memory because there are few of them and they are needed all the time.
 */
export class Projects {
  #database: Database
  #events: Events
  #all = new Map<string, Project>()

  constructor(database: Database, events: Events) {
    this.#database = database
    this.#events = events
    const projects = database
      .all<{ id: string; attributes: string; styles: string }>('select id, attributes, styles from projects')
      .map((row): Project => ({ ...row, attributes: JSON.parse(row.attributes), styles: JSON.parse(row.styles) }))
      .sort((a, b) => (a.attributes.created_at < b.attributes.created_at ? -1 : 1))
    for (const project of projects) this.#all.set(project.id, project)
  }

  list(): Project[] {
    return [...this.#all.values()]
  }
  get(id: string): Project {
    const project = this.#all.get(id)
    if (!project) throw new Refusal(404, 'This project does not exist')
    return project
  }

  /**
   * Returns the projects that share files with this one, including itself. A shoot's folder can lie in that of another
   * shoot.
   */
  around(id: string): string[] {
    const own = this.#all.get(id)?.attributes.path
    if (own === undefined) return [id]
    const shares = ({ attributes: { path } }: Project) => liesIn(path, own) || liesIn(own, path)
    return this.list().flatMap(project => (shares(project) ? project.id : []))
  }

  /** Creates a project with the given id if that is free. */
  create(id: string | undefined, given: GivenAttributes, styles: Project['styles']): Project {
    const project: Project = {
      id: id && /^[0-9a-f]{32}$/.test(id) && !this.#all.has(id) ? id : newId(),
      attributes: newAttributes(given),
      styles,
    }
    this.#database.run(
      'insert into projects (id, attributes, styles) values (?, ?, ?)',
      project.id,
      JSON.stringify(project.attributes),
      JSON.stringify(styles),
    )
    this.#all.set(project.id, project)
    return project
  }

  /** Changes the project and saves it. */
  change(project: Project, attributes: Partial<ProjectAttributes>, styles: Project['styles'] = {}): void {
    const next = { attributes: { ...project.attributes, ...attributes }, styles: { ...project.styles, ...styles } }
    this.#database.run(
      'update projects set attributes = ?, styles = ? where id = ?',
      JSON.stringify(next.attributes),
      JSON.stringify(next.styles),
      project.id,
    )
    Object.assign(project, next)
  }
  /** Adjusts the number of images when some arrive or leave. */
  grow(project: Project, images: number): void {
    if (images) this.change(project, { asset_count: Math.max(0, project.attributes.asset_count + images) })
  }
  /** Changes counters that move many times a second. They are saved with the next `change`. */
  progress(project: Project, counters: Partial<ProjectAttributes>): void {
    project.attributes = { ...project.attributes, ...counters }
  }

  announce(project: Project, ...errors: string[]): void {
    if (this.#all.has(project.id))
      this.#events.send('project_status_changed', {
        data: asResource(project),
        meta: errors.length ? { errors: errors.map(title => ({ title })) } : {},
      })
  }

  remove(project: Project): void {
    this.#database.run('delete from projects where id = ?', project.id)
    this.#all.delete(project.id)
  }
}

/** Returns the attributes of a project that begins now. Those that are not given have their usual values. */
export function newAttributes(given: GivenAttributes): ProjectAttributes {
  const now = new Date().toISOString()
  return {
    status: 0,
    created_at: now,
    last_accessed: now,
    available: true,
    read_only: false,
    generate_previews: true,
    asset_count: 0,
    ...given,
  }
}
type GivenAttributes = Pick<ProjectAttributes, 'name' | 'path'> & Partial<ProjectAttributes>

export function asResource(project: Project): ProjectResource {
  return { type: 'project', id: project.id, attributes: project.attributes }
}

export function newId(): string {
  return randomUUID().replaceAll('-', '')
}
