/*
 * Supplies what the builder's panels show when there are no items to list: a centred title above a
 * picture. `IllustratedMessage` does the layout and the others fill it in or prepare its picture.
 * The title is a status region, so screen readers can announce it when it changes, for instance as
 * a scan advances.
 */
import type { ReactNode } from 'react'
import { EmptyCollectionIllustration, EmptyFolderIllustration } from '../../../../ui/icons/builderIllustrations.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { Spinner } from '../../../../ui/progress/Spinner.tsx'
import type { ItemView } from '../../../model/selections.ts'

interface IllustratedMessageProps {
  title: ReactNode
  /**
   * Any SVG inside is stretched to the width of its box, so the size an icon sets for itself does
   * not count unless it is protected by its own styles.
   */
  illustration: ReactNode
}

/** Fills the place of the folders while there are none. */
export const IllustratedMessage = ({ title, illustration }: IllustratedMessageProps) => (
  <div className="absolute inset-0 flex flex-col items-center justify-center gap-8 p-8 pb-[12%] text-center">
    <p role="status" className="font-light text-22">
      {title}
    </p>
    <div className="flex w-[150px] justify-center xxl:w-[232px] [&_svg]:h-auto [&_svg]:w-full">{illustration}</div>
  </div>
)

/**
 * Meant for a finished search only; while items may still arrive, the scanning picture belongs
 * here instead. The folder picture needs the dark disc, the collection picture is placed without
 * one.
 */
export const SelectionEmptyState = ({ view }: { view: ItemView }) =>
  view === 'folders' ? (
    <IllustratedMessage
      title={<Message id="profiles.new.builder.selectionPanelMultiCatalogs.noFolders" />}
      illustration={<OnDark>{<EmptyFolderIllustration />}</OnDark>}
    />
  ) : (
    <IllustratedMessage
      title={<Message id="profiles.new.builder.selectionPanelMultiCatalogs.noCollections" />}
      illustration={<EmptyCollectionIllustration />}
    />
  )

/**
 * The spinner is taken out of the flow and has no offsets, so the centring of `OnDark` puts it
 * over the middle of the folder instead of beside it.
 */
export const ScanningIllustration = () => (
  <OnDark>
    <EmptyFolderIllustration />
    <Spinner variant="edit" size={34} className="absolute" />
  </OnDark>
)

/** Gives a dark background to an illustration that needs one. */
export const OnDark = ({ children }: { children: ReactNode }) => (
  <span className="relative flex aspect-square w-full items-center justify-center rounded-full bg-tui p-6 dark:bg-transparent">
    {children}
  </span>
)
