/*
 * Shows a shoot whose copy is not finished, with its cover, progress and counts. The status comes
 * with the ingestion, while the project in the store is needed just for the cover picture.
 * "Copying" shows that cover, and any other status offers to resume; while loading is set, a
 * spinner takes the place of both. A press or the Enter key opens the shoot in a tab, and the
 * resume button keeps its clicks from doing the same.
 */
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import type { MergedIngestion } from '../../../projects/model/ingestions.ts'
import { selectProjectById } from '../../../projects/select.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { EntityBox } from '../../../ui/home/EntityBox.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import notCompleteCover from '../../../ui/pictures/profile-noncomplete-bg.svg'
import { GradientProgressBar } from '../../../ui/progress/GradientProgressBar.tsx'
import { Spinner } from '../../../ui/progress/Spinner.tsx'
import { resumeIngestion } from '../../ingestions.ts'
import { CardFooter, contextMenuClass, Dot } from './ProjectCard.tsx'
import { IncompleteIngestionMenu } from './ProjectCardContextMenu.tsx'
import { ProjectCover } from './ProjectCover.tsx'
import { useCancelIngest } from './useCancelIngest.tsx'

/** A shoot whose photographs are being copied from a card, or whose copy was interrupted. */
export function IncompleteIngestionCard({ incompleteIngestion }: { incompleteIngestion: MergedIngestion }) {
  const { projectId, projectName, status } = incompleteIngestion
  // The menu and the cover share this one hook, so cancelling from the menu shows up as a spinner
  // on the cover.
  const { loading, cancel } = useCancelIngest(projectId)
  // Unlike the card of a finished project, this one opens on a single press and takes no part in
  // the selection.
  const open = () =>
    tabManager.open({ entityType: 'projectWithIngestions', entityId: projectId }, { trigger: 'entity_list_click' })
  // Enter opens the shoot only if the box itself has the focus. The key handler compares target
  // with currentTarget, because it also sees keys meant for the resume button inside, and that
  // button must not open the tab.
  return (
    <EntityBox
      role="listitem"
      aria-label={projectName}
      testId={`project-box-${projectId}`}
      data-hears-enter=""
      onClick={event => {
        // The box reports the opening of its context menu through the same handler. Without this
        // check, a right click would open the tab as well.
        if (event.type === 'contextmenu') return
        event.stopPropagation()
        open()
      }}
      onKeyDownCapture={event => event.key === 'Enter' && event.target === event.currentTarget && open()}
      contextMenu={<IncompleteIngestionMenu projectId={projectId} isCopying={status === 'Copying'} cancel={cancel} />}
      contextMenuClassName={contextMenuClass(projectId)}
    >
      <IncompleteIngestionCover projectId={projectId} status={status} loading={loading} />
      <IncompleteIngestionFooter incompleteIngestion={incompleteIngestion} />
    </EntityBox>
  )
}

function IncompleteIngestionCover(props: { projectId: string; status: string; loading: boolean }) {
  const { projectId, status, loading } = props
  // The order of the cases matters: loading is tested first, so it hides both the running copy and
  // the resume button. There is no separate case for an unknown status; everything but "Copying"
  // counts as on hold.
  return (
    <div
      className="flex h-[188px] items-center justify-center bg-ballBearing bg-center bg-cover dark:bg-plagueis"
      style={{ backgroundImage: `url("${notCompleteCover}")` }}
    >
      {loading ? (
        <Spinner variant="circular" size={30} />
      ) : status === 'Copying' ? (
        <CopyingCover projectId={projectId} />
      ) : (
        <IngestOnHoldCover onClick={() => resumeIngestion(projectId)} />
      )}
    </div>
  )
}

function CopyingCover({ projectId }: { projectId: string }) {
  const project = useSelector((state: RootState) => selectProjectById(state, projectId))
  const text = (
    <span className="font-medium text-14">
      <Message id="projects.incompleteIngest.inProgress" />
    </span>
  )
  // The project may be missing from the store although its ingestion is known. The text is then
  // shown without a picture.
  return project ? <ProjectCover project={project}>{text}</ProjectCover> : text
}

function IngestOnHoldCover({ onClick }: { onClick: () => void }) {
  return (
    <div className="flex flex-col items-center gap-2 px-6 text-center">
      <b className="font-semibold text-16">
        <Message id="projects.incompleteIngest.onHold" />
      </b>
      <p className="text-12 leading-4">
        <Message id="projects.incompleteIngest.interruptedDescription" />
      </p>
      <Button
        compact
        minWidth={117}
        className="mt-1"
        data-testid="resume-ingest"
        onClick={event => {
          // Without this the click would bubble up to the box and open the tab in addition to
          // resuming the copy.
          event.stopPropagation()
          onClick()
        }}
      >
        <Message id="ingestProgress.resume.cta.resume" />
      </Button>
    </div>
  )
}

function IncompleteIngestionFooter({ incompleteIngestion }: { incompleteIngestion: MergedIngestion }) {
  const { t } = useTranslation()
  // Missing counts become 0, and a total of 0 hides the count: 12 processed of an unknown total
  // shows just the label, while 12 of 300 shows both numbers. A name that is missing or empty is
  // replaced by a translated fallback in the footer.
  const { projectName, percentComplete, assetsProcessed = 0, totalAssetCount = 0 } = incompleteIngestion
  return (
    <div className="relative pt-[3px]">
      <GradientProgressBar
        progress={percentComplete}
        label={t('projects.incompleteIngest.ingesting')}
        className="absolute inset-x-0 top-0 h-1"
      />
      <CardFooter
        line={
          <>
            <Message id="projects.incompleteIngest.ingesting" />
            {totalAssetCount > 0 && (
              <>
                <Dot />
                <Message
                  id="projects.incompleteIngest.imagesIngested"
                  values={{ processed: assetsProcessed, total: totalAssetCount }}
                />
              </>
            )}
          </>
        }
        name={projectName || t('projects.incompleteIngest.projectNameFallback')}
      />
    </div>
  )
}
