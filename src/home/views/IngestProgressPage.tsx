/*
 * Follows the copying of one project's photographs, taking the project's id from the route and its
 * progress from the store. While the status is anything but interrupted, it feeds the counts to
 * the shared progress view. Once interrupted, it shows a panel instead, which says why and offers
 * to resume or cancel. Both states cancel through useCancelIngest.
 */
import { useSelector } from 'react-redux'
import { useParams } from 'react-router'
import { lastPathSegment } from '../../core/fileNames.ts'
import type { RootState } from '../../core/store.ts'
import {
  selectIngestionProgressOfProject,
  selectIngestionsOfProject,
  selectIngestStatusOfProject,
} from '../../projects/select.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { EmptyView } from '../../ui/layout/EmptyView.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { resumeIngestion } from '../ingestions.ts'
import { IngestProgressView } from './IngestProgressView.tsx'
import { useCancelIngest } from './shoots/useCancelIngest.tsx'

/** Shows the progress of copying photographs from a card into a new shoot. */
export function IngestProgressPage() {
  const { projectId = '' } = useParams()
  const ingestion = useSelector((state: RootState) => selectIngestionProgressOfProject(state, projectId))
  const { cancel } = useCancelIngest(projectId)
  const status = useSelector((state: RootState) => selectIngestStatusOfProject(state, projectId))
  // Before any progress is known both counts are 0, which gives an empty bar and no count.
  const { assetsProcessed = 0, totalAssetCount = 0 } = ingestion ?? {}
  // This return has to stay below the hooks above, because React needs the same hooks to run in
  // the same order on each render.
  if (status === 'Interrupted') return <InterruptedIngestPanel projectId={projectId} />
  // Either sign is enough: a complete status, or counts that have reached the total. With 120 of
  // 120 the text changes to creating the project and the count is hidden, while 119 of 120 still
  // says copying. The total must be above 0, or the initial 0 of 0 would pass as finished.
  const isCopied = (ingestion && status === 'Complete') || (totalAssetCount > 0 && assetsProcessed >= totalAssetCount)
  return (
    <IngestProgressView
      importType="ingest"
      content={<Message id="ingestProgress.title" />}
      progressStatusContent={
        <Message id={isCopied ? 'ingestProgress.creatingProject' : 'ingestProgress.copyingFiles'} />
      }
      assetsProcessed={assetsProcessed}
      totalAssetCount={totalAssetCount}
      hideAssetCount={isCopied}
      onCancelClick={cancel}
    />
  )
}

function InterruptedIngestPanel({ projectId }: { projectId: string }) {
  // The loading flag keeps the cancel button busy while cancelling is under way; the resume button
  // doesn't depend on it.
  const { loading, cancel } = useCancelIngest(projectId)
  return (
    <EmptyView
      role="main"
      className="h-full animate-fade-in"
      heading={<Message id="ingestProgress.resume.title" />}
      actions={
        <>
          <Button minWidth={260} onClick={() => resumeIngestion(projectId)}>
            <Message id="ingestProgress.resume.cta.resume" />
          </Button>
          <Button minWidth={260} variant="secondary" loading={loading} onClick={cancel}>
            <Message id="ingestProgress.resume.cta.cancel" />
          </Button>
        </>
      }
    >
      <WhyInterrupted projectId={projectId} />
    </EmptyView>
  )
}

/**
 * Chooses one explanation for a project that may have several ingestions. The last one in the list
 * with a problem decides the text, while the unreadable files are gathered from all of them.
 */
function WhyInterrupted({ projectId }: { projectId: string }) {
  const ingestions = useSelector((state: RootState) => selectIngestionsOfProject(state, projectId))
  const problem = ingestions.findLast(({ problem }) => problem)?.problem
  const unreadable = ingestions.flatMap(({ unreadable = [] }) => unreadable)
  if (problem === 'diskFull') return <Message id="ingestProgress.resume.diskFull" />
  if (problem === 'folderAway') return <Message id="ingestProgress.resume.folderAway" />
  if (problem === 'cardAway') return <Message id="ingestProgress.resume.description" />
  // The program or its engine ended. Nothing may be lost: the photographer only has to continue.
  if (!problem) return <Message id="projects.incompleteIngest.interruptedDescription" />
  // Reached with a problem other than the three above. The files are listed by name without their
  // folders, so "/card/a/1.jpg" appears as "1.jpg", in a box that scrolls when the list is long.
  return (
    <>
      <Message id="ingestProgress.resume.unreadable" values={{ count: unreadable.length }} />
      <p data-private="" className="max-h-40 overflow-y-auto text-12">
        {unreadable.map(lastPathSegment).join(', ')}
      </p>
    </>
  )
}
