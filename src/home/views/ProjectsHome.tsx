/*
 * Lists the known projects as a grid of cards, with a button for opening a new folder above them.
 * The projects come from the store as an object keyed by id, and are filtered and sorted on each
 * render. The button runs the NEW_PROJECT command, while a card opens its project's tab directly.
 */
import { useSelector } from 'react-redux'
import { runCommand } from '../../commands/runCommand.ts'
import type { RootState } from '../../core/store.ts'
import { isProjectListed, type Project } from '../../projects/model/project.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { openProjectTab } from '../tabs/open.ts'

/** Where to begin: a new folder, or one of the shoots that are known. */
export function ProjectsHome() {
  const projects = useSelector((state: RootState) => state.projects.projects)
  // Object.values and filter make new arrays, so the sort in place doesn't touch the store. It
  // compares lastAccessed as text in descending order, so the most recent project comes first as
  // long as the text sorts in the order of time.
  return (
    <main className="h-full overflow-y-auto bg-caspar p-[48px] dark:bg-tui">
      <header className="mb-8 flex items-center justify-between">
        <h1 className="font-semibold text-26">
          <Message id="projects.home.header" />
        </h1>
        <Button onClick={() => runCommand('NEW_PROJECT', 'menu_click')}>
          <Message id="projects.home.open" />
        </Button>
      </header>
      <ul className="grid grid-cols-[repeat(auto-fill,minmax(240px,1fr))] gap-6">
        {Object.values(projects)
          .filter(isProjectListed)
          .sort((a, b) => b.lastAccessed.localeCompare(a.lastAccessed))
          .map(project => (
            <li key={project.id}>
              <ProjectCard project={project} />
            </li>
          ))}
      </ul>
    </main>
  )
}

/**
 * The whole card is one button, so a single click opens the project. As openProjectTab is called
 * without its third argument, this also marks the double-click hint as complete. The picture has
 * an empty alt text because the name stands beside it.
 */
function ProjectCard({ project }: { project: Project }) {
  return (
    <button
      type="button"
      onClick={() => openProjectTab(project.id, { trigger: 'entity_list_click' })}
      className="w-full overflow-hidden rounded-sm border border-cinderBlock bg-white text-left hover:border-squirtle dark:border-satansHeart dark:bg-kahu"
    >
      <img
        src={project.coverImageUrl}
        alt=""
        className="aspect-3/2 w-full bg-ballBearing object-cover dark:bg-plagueis"
      />
      <span className="flex justify-between gap-3 px-4 py-3 text-14">
        <span className="truncate font-semibold">{project.name}</span>
        <span className="text-shadyLady tabular-nums">{project.assetCount}</span>
      </span>
    </button>
  )
}
