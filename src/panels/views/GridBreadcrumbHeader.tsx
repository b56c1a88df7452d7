import { FolderOpen, Pencil } from 'lucide-react'
import { Fragment, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { ingestMore } from '../../ingest/openIngestPage.ts'
import { selectActiveProject, selectActiveProjectPathSegments } from '../../projects/select.ts'
import { changeProjectSource, openProjectFolder, rescanProject } from '../../projects/state.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../ui/menus/DropdownMenu.tsx'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { FileTransferSpinner } from './FileTransferSpinner.tsx'

/** Shows the name of the shoot and the folder of its photographs. */
export function GridBreadcrumbHeader() {
  const { inProgress, transferType } = useSelector((state: RootState) => state.viewer.fileTransfer)
  return (
    <header className="relative flex flex-col gap-2 px-8 pt-6 text-13">
      <ProjectHeader />
      <ProjectSourceBar />
      {inProgress && transferType && (
        <FileTransferSpinner
          transferType={transferType}
          spinnerClassName="spinner-fileTransferGray"
          className="absolute right-8 bottom-0"
        />
      )}
    </header>
  )
}

export function ProjectHeader() {
  const { t } = useTranslation()
  const showModal = useShowModal()
  const project = useSelector(selectActiveProject)
  return (
    <nav className="flex min-w-0 items-center font-semibold text-16">
      <button
        type="button"
        className="hover:underline"
        onClick={() => tabManager.blur({ trigger: 'project_breadcrumb' })}
      >
        <Message id="projects.home.header" />
      </button>
      {project && (
        <>
          <Separator />
          <button
            type="button"
            title={t('projects.changeProjectNameModal.heading')}
            data-testid="project-breadcrumb"
            onClick={() => showModal({ type: 'rename-project', project })}
            className="group flex min-w-0 items-center gap-2"
          >
            <span data-private="" className="truncate">
              {project.name}
            </span>
            <Pencil
              size={12}
              aria-hidden
              className="shrink-0 opacity-0 group-hover:opacity-100 group-focus-visible:opacity-100"
            />
          </button>
        </>
      )}
    </nav>
  )
}

export function ProjectSourceBar() {
  const segments = useSelector(selectActiveProjectPathSegments).filter(Boolean)
  return (
    <div className="flex min-w-0 items-center gap-2">
      <span data-private="" className="min-w-0 truncate">
        <Message id="grid.linkedSources.myComputer" />
        {segments.map((segment, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two folders of a path can have one name
          <Fragment key={at}>
            <Separator />
            {segment}
          </Fragment>
        ))}
      </span>
      <ProjectSourceMenu />
    </div>
  )
}

function ProjectSourceMenu() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const project = useSelector(selectActiveProject)
  const [open, setOpen] = useState(false)
  if (!project) return null
  const { id } = project
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      label={t('grid.linkedSources.myComputer')}
      icon={<FolderOpen size={14} aria-hidden />}
      buttonClassName="flex size-[22px] items-center justify-center rounded-3 hover:bg-black/10 dark:hover:bg-white/15"
      items={[
        {
          type: 'item',
          content: <Message id="tabBar.contextMenu.project.openFolderOnOS" />,
          onClick: () => void dispatch(openProjectFolder({ id })),
        },
        {
          type: 'item',
          content: <Message id="tabBar.contextMenu.project.changeSource" />,
          onClick: () => void dispatch(changeProjectSource({ id })),
        },
        {
          type: 'item',
          content: <Message id="tabBar.contextMenu.project.refreshSource" />,
          onClick: () => void dispatch(rescanProject({ id })),
        },
        {
          type: 'item',
          content: <Message id="tabBar.contextMenu.project.ingestMore" />,
          onClick: () => ingestMore(project),
        },
      ]}
    />
  )
}

const Separator = () => <span className="whitespace-pre text-shadyLady">{' › '}</span>
