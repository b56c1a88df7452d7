import { useState } from 'react'
import { Button } from '../../../ui/buttons/Button.tsx'
import { FormSection } from '../../../ui/forms/formParts.tsx'
import { TextInput } from '../../../ui/forms/TextInput.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Select } from '../../../ui/menus/Select.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { toast } from '../../../ui/toasts/toast.ts'
import { shipModalClosedEvent } from '../../events.ts'
import { otherEditingProgramOptions } from '../../model/programs.ts'
import { useShipForm } from './useShipForm.ts'

const OTHER = 'otherEditingProgram'
const NAME_LENGTH = 80

/** Asks photographers who use another program for its name. */
export function OtherProgramSection() {
  const { t } = useTranslation()
  const { values, change } = useShipForm()
  const { selected, userProvidedProgramName = '' } = values.otherProgram
  const [name, setName] = useState(userProvidedProgramName)
  return (
    <FormSection>
      <div data-testid="shipping-other" className="flex flex-col gap-4 text-14 leading-5">
        <p>{t('ship.shipOtherSection.selectDescription')}</p>
        <p>{t('ship.shipOtherSection.letUsKnow')}</p>
        <Select
          bordered
          testId="shipping-other-select"
          label={t('ship.shipOtherSection.selectPlaceholder')}
          placeholder={t('ship.shipOtherSection.selectPlaceholder')}
          popupMaxHeight={268}
          value={selected}
          options={otherEditingProgramOptions(t)}
          onChange={program => change('otherProgram', { selected: program })}
        />
        {selected === OTHER && (
          <TextInput
            testId="shipping-other-text"
            maxLength={NAME_LENGTH}
            placeholder={t('ship.shipOtherSection.programNamePlaceholder')}
            value={name}
            onChange={event => setName(event.target.value)}
            onBlur={() => change('otherProgram', { userProvidedProgramName: name })}
          />
        )}
      </div>
    </FormSection>
  )
}

/** Ships nothing, but reports which program the photographer would like to ship to. */
export function OtherProgramFeedbackButton() {
  const { t } = useTranslation()
  const form = useShipForm()
  const hideModal = useHideModal()
  const { selected, userProvidedProgramName } = form.values.otherProgram

  function send() {
    shipModalClosedEvent(form, 'send_feedback', (selected === OTHER && userProvidedProgramName) || selected)
    hideModal()
    toast.success({ messageId: 'ship.shipModal.submitOther.success' })
  }
  return (
    <Button data-testid="ship-send-feedback" disablePadding className="w-full" disabled={!selected} onClick={send}>
      {t('ship.shipModal.submitOther.text')}
    </Button>
  )
}
