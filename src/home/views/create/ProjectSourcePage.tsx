/*
 * Asks for a folder and creates a project from it, either on a click or at once on arrival when
 * the parameters say that the user comes from an ingest. Both ways run through choose, which shows
 * a spinner, waits for the folder and passes it on with the remaining parameters and the cloud
 * mode. The busy state belongs to one visit of the page, told apart by the location key. The
 * toggle in the corner creates nothing; it sets the mode that the next choice uses.
 */
import { Cloud, FolderDown, HardDrive } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useLocation } from 'react-router'
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import { appStore } from '../../../core/store.ts'
import { setProjectCreationFlowProjectId } from '../../../projects/state.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { ToolbarButton } from '../../../ui/buttons/ToolbarButton.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Spinner } from '../../../ui/progress/Spinner.tsx'
import { createProjectFromDrop, trackAddAssets, trackSourceSelection } from '../../create/createProject.ts'
import { folderQuestion } from '../../folderQuestion.ts'
import { ImportErrorNotice } from './ImportErrorNotice.tsx'
import { IngestLine } from './IngestLine.tsx'
import { CreationTitle, useCreateProjectParams } from './NewProjectPage.tsx'

/** The first page of a new project: it asks for the folder. */
export function ProjectSourcePage() {
  const params = useCreateProjectParams()
  const { key } = useLocation()
  /** The visit of this page during which a folder was chosen. After a failed attempt, the page is visited again. */
  const [busyVisit, setBusyVisit] = useState<string>()
  // Comparing keys replaces a reset: if the folder was chosen during visit "a" and the page is
  // visited again as "b", this is false, so the button and the error notice appear without any
  // clean-up.
  const isBusy = busyVisit === key
  const [isCloud, setCloud] = useState(false)

  async function choose(addType: 'link_new_source' | 'link_new_source_from_ingest') {
    trackAddAssets(addType)
    setBusyVisit(key)
    // Where no asker is set, the optional call gives undefined, which is handled like a question
    // that was closed without a folder.
    const folder = await folderQuestion.ask?.()
    if (!folder) trackSourceSelection('none')
    // Drops what belongs to an earlier folder or a failed attempt, so that it is not sent along
    // with the new one. All other parameters go on unchanged.
    const { name: _name, path: _path, ingestPayload: _payload, importError: _error, ...rest } = params
    // Local mode is expressed by undefined, not by a value of its own. As it is spread in after
    // rest, it also replaces a projectType that came with the parameters.
    const projectType = isCloud ? 'cloud' : undefined
    // Without a folder the creation is not even tried. The button returns in that case and when
    // the creation reports failure; after a success the spinner stays on.
    if (!folder || !(await createProjectFromDrop([folder], { ...rest, projectType }))) setBusyVisit(undefined)
  }

  // As an effect event, this reads the current params and choose without being a dependency, so
  // the effect below can run on mount alone and does not ask again when the parameters change.
  const arrive = useEffectEvent(() => {
    appStore.dispatch(setProjectCreationFlowProjectId({}))
    if (params.fromIngest) void choose('link_new_source_from_ingest')
  })
  useEffect(() => arrive(), [])

  return (
    <>
      <FolderDown size={104} strokeWidth={0.6} className="mb-8 text-pukeko dark:text-piwakawaka" aria-hidden />
      <CreationTitle>
        <Message
          id={
            params.creatingFirstProject
              ? 'newProject.source.select.title.creatingFirstProject'
              : 'newProject.source.select.title'
          }
        />
      </CreationTitle>
      <div className="mt-12 flex h-13 items-center">
        {isBusy ? (
          <Spinner variant="circular" size={30} />
        ) : (
          <Button autoFocus onClick={() => choose('link_new_source')}>
            <Message id="newProject.source.select.button" />
          </Button>
        )}
      </div>
      {!isBusy && params.importError && <ImportErrorNotice error={params.importError} />}
      {!params.creatingFirstProject && <IngestLine />}
      <CloudModeToggle isCloud={isCloud} setCloud={setCloud} />
    </>
  )
}

function CloudModeToggle({ isCloud, setCloud }: { isCloud: boolean; setCloud: (isCloud: boolean) => void }) {
  const { t } = useTranslation()
  // If the flag is off from the start, isCloud keeps its initial false and projects are created
  // with an undefined type.
  const { enabled } = useFeatureFlag('cloudProjects')
  if (!enabled) return null
  // The text follows the current mode, not the one that a click switches to.
  const text = t(`newProject.source.cloudMode.toggle.${isCloud ? 'cloud' : 'local'}`)
  const Icon = isCloud ? Cloud : HardDrive
  return (
    <div className="absolute bottom-6 left-6 opacity-50 hover:opacity-100">
      <ToolbarButton
        data-testid="cloud-mode-toggle"
        label={text}
        tooltipText={text}
        orientation="right"
        onClick={() => setCloud(!isCloud)}
      >
        <Icon size={18} strokeWidth={1.5} aria-hidden />
      </ToolbarButton>
    </div>
  )
}
