/*
 * Lays out three numbered steps in a row, each with a round picture, and two buttons below them.
 * The component keeps no state: the title comes from the caller, and the buttons only call the two
 * functions it was given. Only the third step depends on the preset's author.
 */
import type { ReactNode } from 'react'
import { Button } from '../../ui/buttons/Button.tsx'
import { ArrowIcon } from '../../ui/icons/commonIcons.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import own from '../../ui/pictures/presets.svg'
import cull from '../../ui/pictures/scenes-view.svg'
import ship from '../../ui/pictures/ship.svg'
import type { Profile } from '../profiles.ts'

interface EditWithStyleStepsProps {
  /**
   * Placed above the steps as it is, so the caller brings its own heading element and style.
   */
  title: ReactNode
  author: Profile['author'] | undefined
  onCreateNewProject: () => void
  onViewExistingProjects: () => void
}

/** Explains how to edit photographs with a preset, with buttons that lead to a shoot. Made for a dark background. */
export function EditWithStyleSteps({
  title,
  author,
  onCreateNewProject,
  onViewExistingProjects,
}: EditWithStyleStepsProps) {
  // Added to the message ids of the third step, so 'user' gives
  // 'profiles.editWith.step3.title.user'. Any other author, or none yet, gets the general text.
  const ofOwn = author === 'user' ? '.user' : ''
  return (
    <div className="flex flex-col items-center gap-10">
      {title}
      <ol className="flex items-start gap-15">
        <EditWithStyleStep picture={cull} title={<Message id="profiles.editWith.step1.title" />} hasNext>
          <Message id="profiles.editWith.step1.description" />
        </EditWithStyleStep>
        <EditWithStyleStep picture={ship} title={<Message id="profiles.editWith.step2.title" />} hasNext>
          <Message id="profiles.editWith.step2.description" />
        </EditWithStyleStep>
        <EditWithStyleStep picture={own} title={<Message id={`profiles.editWith.step3.title${ofOwn}`} />}>
          <Message id={`profiles.editWith.step3.description${ofOwn}`} />
        </EditWithStyleStep>
      </ol>
      <div className="flex gap-4">
        <Button variant="edit-primary" onClick={onCreateNewProject}>
          <Message id="profiles.editWith.createNewProjectCTA" />
        </Button>
        <Button variant="edit-secondary" onClick={onViewExistingProjects}>
          <Message id="profiles.editWith.viewExistingProjectsCTA" />
        </Button>
      </div>
    </div>
  )
}

interface StepProps {
  picture: string
  title: ReactNode
  /**
   * Draws an arrow towards the following step, so the last one leaves it out.
   */
  hasNext?: boolean
  /**
   * Ends up inside a paragraph, so it must be text or inline elements, not blocks.
   */
  children: ReactNode
}

/**
 * The arrow is placed outside the item's right edge, in the gap of the list, at about half the
 * height of the 200px picture. Its offsets are fixed, so they have to change along with the gap or
 * the picture size.
 */
const EditWithStyleStep = ({ picture, title, hasNext, children }: StepProps) => (
  <li className="relative flex w-[250px] flex-col items-center gap-3 text-center">
    <img src={picture} alt="" className="size-[200px] rounded-full border-2 border-arcticFox/60 object-cover" />
    {hasNext && <ArrowIcon className="absolute top-[97px] -right-[41px]" />}
    <h3 className="font-light text-22">{title}</h3>
    <p className="text-14 leading-5">{children}</p>
  </li>
)
