/*
 * Shows two rows of options, one for the editing state and one for colour or black and white, and
 * writes each choice straight into the builder form's filters. Nothing about the choice is kept
 * here, only whether the section is open.
 */
import { useState } from 'react'
import { useIsStyleModificationRoute, useStyleFilterAnalytics } from '../../../../styles/routeStyle.ts'
import { SegmentedOptionButton } from '../../../../ui/forms/SegmentedOptionButton.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { Tooltip } from '../../../../ui/tooltips/Tooltip.tsx'
import { useBuilderForm } from '../form.ts'
import { useBuilderTour } from '../tour/builderTour.tsx'
import { CollapsibleSection } from './CollapsibleSection.tsx'

/**
 * These two tables turn filter values into the endings of message ids, so `editedAndExported` is
 * labelled by the text for `exported`. The filter values themselves stay unchanged in the form.
 */
const steps = { edited: 'edited', editedAndExported: 'exported' } as const
const kinds = { colour: 'color', bw: 'blackAndWhite' } as const

/** Filters the images of the chosen folders by how far they were edited and by colour or black and white. */
export function FileSettingsSection() {
  // Starts open, unlike a section that keeps its own state, and therefore has to be controlled
  // from here.
  const [isOpen, setOpen] = useState(true)
  // The tour's second step holds the section open whatever `isOpen` says. A click on the heading
  // during that step still stores false, so the section closes once the step is over.
  const { step, isShowing } = useBuilderTour()
  const { values, setFilters } = useBuilderForm()
  const tellFilter = useStyleFilterAnalytics()
  // When an existing preset is being modified, only the colour option already set stays enabled;
  // the editing state can still be changed.
  const isModification = useIsStyleModificationRoute()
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
              // Reports the filter value, `editedAndExported`, and not the shorter name used for
              // the label.
              tellFilter(historyStep)
            }}
          />
        ))}
      </div>
      <div className="mt-3 flex">
        {(['colour', 'bw'] as const).map(colourType => (
          <Tooltip
            key={colourType}
            orientation="above"
            className="grow"
            text={<Message id={`profiles.new.builder.settingsPanel.fileSettings.${kinds[colourType]}.tooltip`} />}
          >
            <SegmentedOptionButton
              value={colourType}
              selectedValue={values.filters.colourType ?? null}
              disabled={isModification && values.filters.colourType !== colourType} // a trained preset keeps its kind
              label={<Message id={`profiles.new.builder.settingsPanel.fileSettings.${kinds[colourType]}`} />}
              onClick={() => setFilters({ colourType })}
            />
          </Tooltip>
        ))}
      </div>
    </CollapsibleSection>
  )
}
