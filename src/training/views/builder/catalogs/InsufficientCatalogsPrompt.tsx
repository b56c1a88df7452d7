/*
 * Warns that there are too few images, names the minimum, and lists ways to go on. The list is one
 * translated message whose tags are filled with functions from here, so each translation places
 * the links within its own sentences. One link calls the parent to add catalogs, and the other two
 * open the style previews at a profile of a given author.
 */
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { type Profile, sortProfiles } from '../../../../styles/model/profile.ts'
import { openStylePreviews } from '../../../../styles/previews.ts'
import { selectCachedProfiles } from '../../../../styles/profiles.ts'
import { starterProfileMinImages } from '../../../../styles/remembered.ts'
import { LinkButton } from '../../../../ui/buttons/LinkButton.tsx'
import { WarningCircleIcon } from '../../../../ui/icons/WarningCircleIcon.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../../ui/locales/useTranslation.ts'
import { listItem } from './CatalogStatusExplainer.tsx'

/** Appears when all catalogs together hold too few images, and offers other ways and other presets. */
export function InsufficientCatalogsPrompt({ manuallyAddCatalogs }: { manuallyAddCatalogs: () => void }) {
  const { formatNumber } = useTranslation()
  const profiles = useSelector(selectCachedProfiles)
  // The order of sortProfiles decides which profile is first. If the cached profiles hold none by
  // this author, the click does nothing.
  const showFirstOf = (author: Profile['author']) => {
    const first = sortProfiles(profiles).find(profile => profile.author === author)
    if (first) openStylePreviews(first.id, 'insufficient_images_to_train_style')
  }
  // Works in two steps: the outer call fixes the action, and the function it returns is called by
  // the message with the translated text to wrap in the link.
  const button = (act: () => void) => (text: ReactNode) => <LinkButton onClick={act}>{text}</LinkButton>
  return (
    <section className="relative max-h-1/2 shrink-0 overflow-y-auto bg-tui px-4 py-4 text-12 text-arcticFox leading-4 dark:bg-takahe">
      <h3 className="mb-2 flex items-center gap-2 font-semibold text-13">
        <WarningCircleIcon />
        <Message
          id="profiles.new.builder.catalogsPanel.insufficientCatalogsPrompt.minImages"
          values={{ min: formatNumber(starterProfileMinImages.get()) }}
        />
      </h3>
      <ul className="flex list-disc flex-col gap-1 pl-5">
        <Message
          id="profiles.new.builder.catalogsPanel.insufficientCatalogsPrompt.listItems"
          values={{
            li: listItem,
            addButton: button(manuallyAddCatalogs),
            artistButton: button(() => showFirstOf('artist')),
            orvelleButton: button(() => showFirstOf('orvelle')),
          }}
        />
      </ul>
    </section>
  )
}
