import { useState } from 'react'
import { useStyleFilterAnalytics } from '../../../../styles/routeStyle.ts'
import { SegmentedOptionButton } from '../../../../ui/forms/SegmentedOptionButton.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { Tooltip } from '../../../../ui/tooltips/Tooltip.tsx'
import { useBuilderForm } from '../form.ts'
import { useBuilderTour } from '../tour/builderTour.tsx'
import { CollapsibleSection } from './CollapsibleSection.tsx'

const steps = { edited: 'edited', editedAndExported: 'exported' } as const

/** Which images of the chosen folders have been edited to the end. */
export function FileSettingsSection() {
  const [isOpen, setOpen] = useState(true)
  const { step, isShowing } = useBuilderTour()
  const { values, setFilters } = useBuilderForm()
  const tellFilter = useStyleFilterAnalytics()
  return (
    <CollapsibleSection
      summary={<Message id="profiles.new.builder.settingsPanel.fileSettings.header" />}
      open={isOpen || (isShowing && step === 2)}
      onToggle={setOpen}
    >
      <div className="flex">
        {(['edited', 'editedAndExported'] as const).map(historyStep => (
          <SegmentedOptionButton
            key={historyStep}
            value={historyStep}
            selectedValue={values.filters.historyStep ?? null}
            label={
              <Message id={`profiles.new.builder.settingsPanel.fileSettings.history.option.${steps[historyStep]}`} />
            }
            onClick={() => {
              setFilters({ historyStep })
              tellFilter(historyStep)
            }}
          />
        ))}
      </div>
      <div className="mt-3 flex">
        <ColourOption kind="color" />
        <ColourOption kind="blackAndWhite" />
      </div>
    </CollapsibleSection>
  )
}

/** In the builder a preset learns colour alone: that is said here, and nothing can be chosen. */
const ColourOption = ({ kind }: { kind: 'color' | 'blackAndWhite' }) => (
  <Tooltip
    orientation="above"
    className="grow"
    text={<Message id={`profiles.new.builder.settingsPanel.fileSettings.${kind}.tooltip`} />}
  >
    <SegmentedOptionButton
      value={kind}
      selectedValue={kind}
      disabled={kind === 'blackAndWhite'}
      onClick={() => {}}
      label={<Message id={`profiles.new.builder.settingsPanel.fileSettings.${kind}`} />}
    />
  </Tooltip>
)
