/*
 * Renames a preset through a mutation whose loading and error flags feed the dialog. It closes on
 * success and otherwise stays open with a message. A preset without a name starts with an empty
 * field.
 */
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ChangeNameModal } from '../../../ui/modal/ChangeNameModal.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { styleQueries } from '../../profiles.ts'

export function RenameProfileModal({ profile: { id, name = '' } }: { profile: { id: string; name?: string } }) {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  const [rename, { isLoading, isError }] = styleQueries.endpoints.updateProfile.useMutation()
  return (
    <ChangeNameModal
      testId="rename-profile-modal"
      heading={t('profiles.changeProfileNameModal.heading')}
      placeholder={t('profiles.renameModal.name.placeholder')}
      initialName={name}
      isSaving={isLoading}
      failure={isError ? t('profiles.renameModal.name.submit.error') : undefined}
      onSubmit={async name => {
        // The mutation's result carries an error instead of throwing, so it has to be checked
        // before hiding. The name here is the submitted one and shadows the initial name.
        if (!(await rename({ id, name })).error) hideModal()
      }}
      onCancel={hideModal}
    />
  )
}
