/*
 * Asks for the kind of shoot, notes the answer for analytics and goes on with the creation.
 * Choosing and skipping both call createProjectFromFolder with the same parameters; a choice is
 * merely written to a ref first. The hook that owns this ref sends one event when a project id is
 * known and another from its effect's cleanup, which is when the answer is read.
 */
import { useEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { trackAnalyticsEvent } from '../../../core/analytics.ts'
import { selectProjectCreationFlowProjectId } from '../../../projects/select.ts'
import { ShootTypePicker } from '../../../projects/views/ShootTypePicker.tsx'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { createProjectFromFolder } from '../../create/createProject.ts'
import { CreationTitle, useCreateProjectParams } from './NewProjectPage.tsx'

/** Asks what is photographed, only to improve the product. The answer does not affect the project. */
export function ShootTypePage() {
  const params = useCreateProjectParams()
  const chosen = useDialogReport()
  const goOn = () => createProjectFromFolder(params)
  return (
    <>
      <CreationTitle>
        <Message id="projects.newProject.shootType.title" />
      </CreationTitle>
      <div className="mt-12 w-[570px] max-w-full text-left">
        <ShootTypePicker
          onChange={({ type, label }) => {
            // Must be set before going on, because the closing event reads the ref when the page
            // is left. For the type "action" the label is sent unchanged as other_type; otherwise
            // it becomes a snake case type.
            chosen.current = type === 'action' ? { other_type: label } : { type: inSnakeCase(label) }
            goOn()
          }}
        />
      </div>
      <LinkButton data-testid="skip-this-step" className="mt-16 text-14 hover:text-pukeko" onClick={goOn}>
        <Message id="newProject.shootType.skip" />
      </LinkButton>
    </>
  )
}

/**
 * Splits at every run of characters that are neither letters nor digits in any script. The filter
 * removes the empty pieces left by punctuation at the ends: "Food & Drink (studio)" splits into
 * "food", "drink", "studio" and "", and gives "food_drink_studio".
 */
const inSnakeCase = (label: string) =>
  label
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean)
    .join('_')

/** Sends usage events when the question is shown and answered. */
function useDialogReport() {
  const projectId = useSelector(selectProjectCreationFlowProjectId)
  // The ref keeps the id of the first render, so the opened and the closed event can be matched.
  const dialogId = useRef(crypto.randomUUID())
  const chosen = useRef<{ type?: string; other_type?: string }>({})
  useEffect(() => {
    if (!projectId) return
    const data = { variant: 'project_creation', dialog_id: dialogId.current, project_id: projectId }
    trackAnalyticsEvent({ topic: 'shoot_type_opened', data })
    return () => {
      // Read during cleanup and not when the effect starts, so it sees the final answer. After a
      // skip the ref is still empty and both fields are sent as null.
      const { type = null, other_type = null } = chosen.current
      trackAnalyticsEvent({ topic: 'shoot_type_closed', data: { ...data, type, other_type } })
    }
  }, [projectId])
  return chosen
}
