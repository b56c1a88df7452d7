/*
 * Shows the form controls of the application side by side in their different states. A few pieces
 * of local state make the samples respond, while the fixed ones, such as the disabled checkboxes,
 * take constant props. Several samples share one state on purpose of comparison, so a change in
 * one is visible in its neighbours. Nothing is saved: the values last as long as the section is
 * mounted.
 */
import { Folder } from 'lucide-react'
import { useState } from 'react'
import { PathCard } from '../../ingest/views/PathCard.tsx'
import { Button } from '../../ui/buttons/Button.tsx'
import { Checkbox, LabelledCheckbox } from '../../ui/forms/Checkbox.tsx'
import { PanelBox } from '../../ui/forms/PanelBox.tsx'
import { DestinationPlaceholderField, PathSelector } from '../../ui/forms/PathSelector.tsx'
import { ShortenedPath } from '../../ui/forms/ShortenedPath.tsx'
import { TextInput } from '../../ui/forms/TextInput.tsx'
import { ChangeNameModal } from '../../ui/modal/ChangeNameModal.tsx'
import { ModalOverlay } from '../../ui/modal/ModalOverlay.tsx'
import { Sample, Section } from './Sample.tsx'

/**
 * A made-up path of 53 characters in seven parts. Its length matters for the compact ShortenedPath
 * sample, whose `maxLength` of 25 it exceeds, so there is something to shorten.
 */
const wedding = '/Users/ann/Pictures/2023/Weddings/Smith and Jones/Raw'

/**
 * The PanelBox samples spread plain state objects into the props and use their JSON as key, for
 * example `{"inactive":true}`, since the objects have no name of their own. Two samples with equal
 * props would therefore collide.
 */
export function Forms() {
  // Drives four checkboxes at once. The second one shows the opposite: while this is true it is
  // clear, and ticking it passes true, which is stored as false, so the header checkbox loses its
  // tick in the same render.
  const [checked, setChecked] = useState(true)
  // Starts undefined so that the first PathSelector shows how it looks without a choice. The
  // second selector is given the constant path and does not follow this state, although it writes
  // to it.
  const [path, setPath] = useState<string>()
  // Submitting, cancelling and hiding all just close the modal. The name that was typed is
  // dropped, so the modal is given the same initial name each time.
  const [isRenaming, setRenaming] = useState(false)
  return (
    <Section title="Forms">
      {(['cinderBlock', 'pukeko'] as const).map(variant => (
        <Sample key={variant} name={`TextInput, ${variant}`} className="items-start">
          <TextInput variant={variant} placeholder="Name" />
          <TextInput variant={variant} aria-label="Name" defaultValue="Smith and Jones" />
          <TextInput variant={variant} type="password" placeholder="Password" defaultValue="secret" />
          <TextInput variant={variant} aria-label="E-mail" defaultValue="ann@" error="This is no address" />
        </Sample>
      ))}
      <Sample name="Checkbox">
        <Checkbox isSelected={checked} onChange={setChecked} isHeader>
          Heads the others
        </Checkbox>
        <Checkbox isSelected={!checked} onChange={value => setChecked(!value)}>
          Copy the files
        </Checkbox>
        <Checkbox isSelected isDisabled>
          Always
        </Checkbox>
        <Checkbox isSelected={false} isDisabled>
          Never
        </Checkbox>
        <Checkbox isSelected={checked} onChange={setChecked} small aria-label="Small" />
        <LabelledCheckbox checked={checked} handleClick={setChecked} dataTestId="labelled">
          Labelled
        </LabelledCheckbox>
      </Sample>
      <Sample name="PanelBox" className="items-start *:w-80">
        {[{}, { inactive: true }, { error: 'Choose a folder first' }].map(state => (
          <PanelBox key={JSON.stringify(state)} {...state}>
            <PanelBox.Label>Destination</PanelBox.Label>
            <PanelBox.Button>Choose</PanelBox.Button>
          </PanelBox>
        ))}
      </Sample>
      <Sample name="PathSelector" className="items-start *:w-80">
        {[path, wedding].map(selected => (
          <div key={selected ?? 'none'}>
            <PathSelector
              selectedPath={selected}
              onPathSelected={setPath}
              labelMessage="Where to?"
              buttonMessage="Choose"
            />
          </div>
        ))}
        <DestinationPlaceholderField onBrowseClick={() => setPath(wedding)} />
      </Sample>
      <Sample name="ShortenedPath">
        <ShortenedPath path={wedding} icon={<Folder size={14} strokeWidth={1.5} />} />
        <ShortenedPath path={wedding} layout="compact" maxLength={25} />
      </Sample>
      <Sample name="PathCard" className="items-start *:w-80">
        {(['stacked', 'fixedHeight'] as const).map(variant => (
          <PathCard key={variant} variant={variant} path={wedding} removeLabel="Remove" onRemove={() => {}} />
        ))}
      </Sample>
      <Sample name="ChangeNameModal">
        <Button compact variant="secondary" onClick={() => setRenaming(true)}>
          Rename
        </Button>
        <ModalOverlay show={isRenaming} onHide={() => setRenaming(false)}>
          <ChangeNameModal
            heading="Rename the project"
            initialName="Smith and Jones"
            onSubmit={() => setRenaming(false)}
            onCancel={() => setRenaming(false)}
          />
        </ModalOverlay>
      </Sample>
    </Section>
  )
}
