import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { useLocation } from 'react-router'
import { trackInProject } from '../../../analytics/events/track.ts'
import { pressedKey } from '../../../commands/model/capturedKeys.ts'
import { appHistory } from '../../../core/appHistory.ts'
import { appStore } from '../../../core/store.ts'
import { currentProjectCreationId } from '../../../projects/creation.ts'
import type { IngestPayload } from '../../../projects/model/creation.ts'
import { RoundBackButton } from '../../../ui/buttons/RoundBackButton.tsx'
import { isEditableElement } from '../../../ui/keys/textFields.ts'
import { BuilderSidePanel } from '../../../ui/layout/columns.tsx'
import { useCoversPhotographs } from '../../../ui/layout/covering.ts'
import { selectActiveModal } from '../../../ui/modal/state.ts'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { LightThemeRoot } from '../../../ui/ThemeRoot.tsx'
import { useRunOnce } from '../../../ui/useRunOnce.ts'
import { hasSeenIngestWelcomeModalStore } from '../../remembered.ts'
import type { IngestStart } from '../../starting.ts'
import { IngestProvider } from '../../useIngest.tsx'
import { IngestImageGrid } from './IngestImageGrid.tsx'
import { IngestSettingsColumn } from './IngestSettingsColumn.tsx'
import { OriginsPanel } from './OriginsPanel.tsx'
import { recallChoice } from './route.ts'
import { useSelectAll } from './useSelectAll.ts'

interface IngestPageProps {
  /** Creates the new shoot, after asking for its name if necessary. */
  createProject: (payload: IngestPayload, name: string) => Promise<IngestStart | undefined>
}

/** The page for choosing photographs to copy: their cards and folders, the selection, and the destination. */
export function IngestPage({ createProject }: IngestPageProps) {
  const { key } = useLocation()
  useCoversPhotographs()
  return (
    <LightThemeRoot>
      <IngestProvider key={key} initial={recallChoice(key)}>
        <SelectionKeys>
          <Welcome />
          <div data-testid="ingest-page" className="relative flex h-full border-cinderBlock border-t bg-white">
            {/* the room below is for the button */}
            <BuilderSidePanel position="left" width="clamp(15rem, 24vw, 21rem)" className="pb-18">
              <OriginsPanel />
              {appHistory.canGoBack && <RoundBackButton className="top-auto bottom-4 left-4 size-10 bg-white" />}
            </BuilderSidePanel>
            <IngestImageGrid />
            <BuilderSidePanel position="right" width="clamp(17rem, 26vw, 22rem)">
              <IngestSettingsColumn createProject={createProject} />
            </BuilderSidePanel>
          </div>
        </SelectionKeys>
      </IngestProvider>
    </LightThemeRoot>
  )
}

/** Handles the keys: Ctrl+A selects all photographs of the chosen folders, and Ctrl+D deselects them. */
function SelectionKeys({ children }: { children: ReactNode }) {
  const { selectAll, unselectAllImages } = useSelectAll()
  const press = useEffectEvent((event: KeyboardEvent) => {
    const key = event.ctrlKey || event.metaKey ? pressedKey(event) : ''
    if (key !== 'a' && key !== 'd') return
    if (isEditableElement(event.target) || selectActiveModal(appStore.getState())) return
    event.preventDefault()
    if (key === 'a') selectAll()
    else unselectAllImages()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event)
    addEventListener('keydown', listener)
    return () => removeEventListener('keydown', listener)
  }, [])
  return children
}

function Welcome() {
  const showModal = useShowModal()
  useRunOnce(() => {
    if (hasSeenIngestWelcomeModalStore.get()) return
    showModal({ type: 'ingest-welcome' })
    hasSeenIngestWelcomeModalStore.set(true)
    if (currentProjectCreationId)
      trackInProject('ingest_welcome_modal_opened', {
        modal_id: 'ingest-welcome',
        project_creation_id: currentProjectCreationId,
      })
  })
  return null
}
