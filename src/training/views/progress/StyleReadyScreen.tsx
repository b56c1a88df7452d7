import { useSelector } from 'react-redux'
import { appHistory } from '../../../core/appHistory.ts'
import { routes } from '../../../core/routes.ts'
import type { RootState } from '../../../core/store.ts'
import { NEW_PROJECT_TAB_ID } from '../../../ingest/remembered.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import type { Profile } from '../../../styles/profiles.ts'
import { EditWithStyleSteps } from '../../../styles/views/EditWithStyleSteps.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { trackTrainingView } from '../events.ts'

const trigger = 'style_creation_success_cta'

/** Announces that the preset can be used and leads to the photographer's shoots. */
export function StyleReadyScreen({ style }: { style: Profile }) {
  const style_creation_id = useSelector(({ profiles }: RootState) => profiles.creationIds[style.id])
  const data = { style_id: style.id, style_creation_id }
  return (
    <EditWithStyleSteps
      author={style.author}
      title={
        <h1 className="font-light text-38">
          <Message id="profiles.new.submitted.ready.title" values={{ styleName: style.name }} />
        </h1>
      }
      onCreateNewProject={() => {
        tabManager.open(
          { type: 'draft', entityType: 'draft-project', entityId: NEW_PROJECT_TAB_ID, replaceIfExists: true },
          { trigger },
        )
        trackTrainingView('style_complete_create_new_project', data)
      }}
      onViewExistingProjects={() => {
        tabManager.blur({ trigger })
        appHistory.push(routes.projectsHome)
        trackTrainingView('style_complete_view_existing_projects', data)
      }}
    />
  )
}
