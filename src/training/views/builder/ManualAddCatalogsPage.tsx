/*
 * Fills the page with a single large button whose click asks for a catalog, and reports once that
 * the page was shown. Because the whole surface is the button and it takes the focus, a click
 * anywhere or a press of Enter is enough.
 */
import type { ReactNode } from 'react'
import { useCurrentStyleIds } from '../../../styles/routeStyle.ts'
import { EmptyFolderIllustration } from '../../../ui/icons/builderIllustrations.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useRunOnce } from '../../../ui/useRunOnce.ts'
import { trackTrainingView } from '../events.ts'

/** Appears when no catalog was found and lets the photographer choose one. */
export function ManualAddCatalogsPage({ manuallyAddCatalogs }: { manuallyAddCatalogs: () => void }) {
  const [style_id, style_creation_id] = useCurrentStyleIds()
  useRunOnce(() => trackTrainingView('style_builder_manually_add_catalogs_screen', { style_id, style_creation_id }))
  return (
    <button
      type="button"
      // biome-ignore lint/a11y/noAutofocus: the page contains nothing else
      autoFocus
      onClick={manuallyAddCatalogs}
      className="group flex size-full flex-col items-center justify-center gap-8 bg-white p-8 -outline-offset-8 dark:bg-tui"
    >
      <span className="rounded-full bg-tui p-6">
        <EmptyFolderIllustration />
      </span>
      <span className="max-w-[1029px] font-light text-26">
        <Message id="profiles.new.builder.noCatalogs.select" values={{ u: underlined }} />
      </span>
    </button>
  )
}

/**
 * The underline is a 1px background gradient, because a background's width can be animated.
 * Hovering anywhere on the button, which is the group, shrinks it from 100% to 0%.
 */
const underlined = (text: ReactNode) => (
  <span className="bg-[linear-gradient(currentColor,currentColor)] bg-[length:100%_1px] bg-left-bottom bg-no-repeat transition-[background-size] duration-300 group-hover:bg-[length:0%_1px]">
    {text}
  </span>
)
