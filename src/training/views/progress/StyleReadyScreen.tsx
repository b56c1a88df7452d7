import { useSelector } from 'react-redux'
import { appHistory } from '../../../core/appHistory.ts'
import { routes } from '../../../core/routes.ts'
import type { RootState } from '../../../core/store.ts'
import { NEW_PROJECT_TAB_ID } from '../../../ingest/remembered.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import type { Profile } from '../../../styles/profiles.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { tellView } from '../events.ts'

const trigger = 'style_creation_success_cta'

/** The preset can be used: the ways to photographs. */
export function StyleReadyScreen({ style }: { style: Profile }) {
  const style_creation_id = useSelector(({ profiles }: RootState) => profiles.creationIds[style.id])
  const data = { style_id: style.id, style_creation_id }
  return (
    <>
      <h1 className="mb-8 font-light text-38">
        <Message id="profiles.new.submitted.ready.title" values={{ styleName: style.name }} />
      </h1>
      <div className="flex gap-4">
        <Button
          variant="edit-primary"
          onClick={() => {
            tabManager.open(
              { type: 'draft', entityType: 'draft-project', entityId: NEW_PROJECT_TAB_ID, replaceIfExists: true },
              { trigger },
            )
            tellView('style_complete_create_new_project', data)
          }}
        >
          <Message id="profiles.editWith.createNewProjectCTA" />
        </Button>
        <Button
          variant="edit-secondary"
          onClick={() => {
            tabManager.blur({ trigger })
            appHistory.push(routes.projectsHome)
            tellView('style_complete_view_existing_projects', data)
          }}
        >
          <Message id="profiles.editWith.viewExistingProjectsCTA" />
        </Button>
      </div>
    </>
  )
}
