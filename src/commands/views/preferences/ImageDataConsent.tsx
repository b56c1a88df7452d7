import { useSelector } from 'react-redux'
import { isCloudHere } from '../../../clients/cloud/address.ts'
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import { openTermsPage } from '../../../clients/signIn/accountPages.ts'
import { selectOptInImageDataCollection } from '../../../preferences/select.ts'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { Checkbox } from '../../../ui/forms/Checkbox.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { usePreferenceActions } from '../../usePreferenceActions.ts'
import { PreferenceSection } from './sections.tsx'

/** Asks for consent to use image data. It stays visible after consent was given, so that it can always be withdrawn. */
export function ImageDataConsent() {
  const { t } = useTranslation()
  const { setOptInImageDataCollection } = usePreferenceActions()
  const isIn = useSelector(selectOptInImageDataCollection)
  const isAsked = useFeatureFlag('showOptInDataColectionToggle').enabled && !isCloudHere()
  if (!isAsked && !isIn) return null
  return (
    <PreferenceSection title={t('preferences.helpImprove.title')}>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box is one; a link cannot lie inside it */}
      <label className="flex">
        <Checkbox testId="image-data-consent" isSelected={isIn} onChange={setOptInImageDataCollection} />
        <span className="ml-2 py-[2px] leading-5">
          <Message
            id="preferences.helpImprove.optIn"
            values={{ link: text => <LinkButton onClick={openTermsPage}>{text}</LinkButton> }}
          />
        </span>
      </label>
    </PreferenceSection>
  )
}
