import { AnimatePresence, type MotionProps } from 'motion/react'
import * as m from 'motion/react-m'
import type { ReactNode } from 'react'
import { isClickBeside } from '../../ui/keys/press.ts'
import { useHideModal } from '../../ui/modal/useModal.ts'
import { useShipForm } from './form/useShipForm.ts'

const slide = (from: '100%' | '-100%'): MotionProps => ({
  initial: { x: from, opacity: 0 },
  animate: { x: 0, opacity: 1 },
  exit: { x: from, opacity: 0 },
  transition: { duration: 0.2, ease: [0.42, 0, 0.85, 1] },
})

/** Shows the form or, in its place, the preview of a style. */
export function ShipModalSteps({ configure, preview }: { configure: ReactNode; preview?: ReactNode }) {
  const { values, data } = useShipForm()
  const hideModal = useHideModal()
  const width = data.shouldShowEdit ? 1205 : values.program.shipTo === 'other' ? 912 : 802
  // Notices come and go at the bottom of the dialog. Its top stays in place, so that nothing moves under the pointer.
  const top = `max(0px, (100vh - ${data.shouldShowEdit ? 864 : 540}px) / 2)`
  return (
    // biome-ignore lint/a11y: the keyboard closes it with Escape
    <div
      className="flex size-full items-center justify-center overflow-hidden"
      onClick={event => event.target === event.currentTarget && isClickBeside(event) && hideModal()}
    >
      <AnimatePresence mode="wait" initial={false}>
        {preview ? (
          <m.div key="preview" {...slide('100%')} className="size-full">
            {preview}
          </m.div>
        ) : (
          <m.div
            key="configure"
            data-testid="shipping-modal"
            {...slide('-100%')}
            style={{ width, marginTop: top, maxHeight: `calc(100% - ${top})` }}
            className="flex max-w-full flex-col self-start rounded-sm bg-white text-gumboot shadow-modal dark:bg-kahu dark:text-arcticFox"
          >
            {configure}
          </m.div>
        )}
      </AnimatePresence>
    </div>
  )
}
