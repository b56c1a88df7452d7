/*
 * Decides which shoots and categories the projects home shows, and when a shoot counts as long
 * unused. The functions keep no state: projects, unfinished copies and the current time are passed
 * in.
 */
import type { MergedIngestion } from './ingestions.ts'
import { isProjectArchived, isProjectListed, type Project } from './project.ts'
import {
  type ShootTypeCategory,
  shootTypeCategoryOf,
  shootTypeCategoryOther,
  shootTypeCategoryUncategorized,
} from './shootTypes.ts'

interface ListedProject extends Project {
  ingestion?: MergedIngestion
}

/** Returns the shoots of one tab of the projects home: "all", "archived" or a category of shoots. */
export function projectsForTab(
  projects: readonly Project[],
  unfinished: ReadonlyMap<string, MergedIngestion>,
  tab: string,
): ListedProject[] {
  const belongs = (project: Project) => {
    // An unfinished copy brings a shoot into this tab even if it is not listed.
    if (tab === 'all') return isProjectListed(project) || unfinished.has(project.id)
    if (tab === 'archived') return isProjectArchived(project)
    return isProjectListed(project) && shootTypeCategoryOf(project.shootType) === tab
  }
  return projects.filter(belongs).map(project => ({ ...project, ingestion: unfinished.get(project.id) }))
}

/** Returns the categories that occur, largest first. Shoots without a category come last. */
export function shootTypeCategories(projects: readonly Project[]): ShootTypeCategory[] {
  const byCategory = Map.groupBy(projects.filter(isProjectListed), project => shootTypeCategoryOf(project.shootType))
  // `indexOf` gives -1 for ordinary categories, 0 for other and 1 for uncategorized, so these two
  // sort after the rest whatever their size.
  const last: ShootTypeCategory[] = [shootTypeCategoryOther, shootTypeCategoryUncategorized]
  return [...byCategory]
    .sort(
      ([a, ofA], [b, ofB]) => last.indexOf(a) - last.indexOf(b) || ofB.length - ofA.length || a.localeCompare(b, 'en'),
    )
    .map(([category]) => category)
}

const DAY = 24 * 60 * 60 * 1000
const ARCHIVE_AFTER_DAYS = 40

export function isLongUnused({ lastAccessed }: Project, now: number): boolean {
  // Only whole days count: 39.9 days become 39 and are too few. An unreadable date gives NaN,
  // which makes the comparison false.
  return Math.trunc((now - Date.parse(lastAccessed)) / DAY) >= ARCHIVE_AFTER_DAYS
}
