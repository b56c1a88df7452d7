/*
 * Asks for a new name and sends it through the people queries. Submitting closes the modal without
 * waiting for the engine, and the answer is awaited only to report a failure. All events of one
 * renaming share the same data.
 */
import { useSelector, useStore } from 'react-redux'
import { track } from '../../analytics/events/track.ts'
import { peopleQueries, personRenameSource, selectUnnamedPersonFlags } from '../../assessments/people.ts'
import type { AppStore } from '../../core/store.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { ChangeNameModal } from '../../ui/modal/ChangeNameModal.tsx'
import type { DialogProperties } from '../../ui/modal/requests.ts'
import { useHideModal } from '../../ui/modal/useModal.ts'

/** Renames a person everywhere at once. If the engine rejects the name, the old one returns. */
export function RenamePersonModal({ projectId, personId, currentName }: DialogProperties['rename-person']) {
  const store = useStore() as AppStore
  const hideModal = useHideModal()
  const wasAutoNamed = useSelector(selectUnnamedPersonFlags).get(personId) ?? false
  const eventData = {
    project_id: projectId,
    person_id: personId,
    was_auto_named: wasAutoNamed,
    source: personRenameSource,
  } as const

  function cancel(): void {
    track('person_rename_cancelled', eventData)
    hideModal()
  }
  async function submit(name: string): Promise<void> {
    // An unchanged name counts as cancelling, so no request is sent for it.
    if (name === currentName) return cancel()
    // Dispatching starts the request at once, and its promise is kept for later. RTK Query
    // resolves it with an error field instead of rejecting, so no try is needed.
    const renaming = store.dispatch(peopleQueries.endpoints.renamePerson.initiate({ projectId, personId, name }))
    // The event gets the length of the name, not the name.
    track('person_rename_submitted', { ...eventData, new_name_length: name.length })
    hideModal()
    const { error } = await renaming
    if (error) track('person_rename_failed', { ...eventData, error: JSON.stringify(error) })
  }
  return (
    <ChangeNameModal
      heading={<Message id="people.changePersonNameModal.heading" />}
      initialName={currentName}
      onSubmit={submit}
      onCancel={cancel}
    />
  )
}
