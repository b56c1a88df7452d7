import { Message } from '../../ui/locales/Message.tsx'
import { InfoTooltipIcon } from '../../ui/tooltips/InfoTooltipIcon.tsx'

interface ProfilesSectionHeaderProps {
  section: 'userStyles' | 'coreStyles' | 'artistStyles'
  /** The heading's id, for the element that it names. */
  id: string
}

/** Heads a section with the kind of authors of its presets. */
export const ProfilesSectionHeader = ({ section, id }: ProfilesSectionHeaderProps) => (
  <div className="flex items-center gap-2">
    <h2 id={id} className="font-light text-19">
      <Message id={`profilesGrid.${section}.header`} />
    </h2>
    <InfoTooltipIcon
      text={<Message id={`profilesGrid.${section}.tooltip`} />}
      orientation="right"
      contentContainerClassName="max-w-[260px]"
      transitionDelayClass="delay-0"
    />
  </div>
)
