import type { PromptType } from '../../guidance/model/promptTypes.ts'
import { PromptBubble } from '../../guidance/views/PromptBubble.tsx'

const sceneNavigationPromptIds: readonly PromptType[] = ['scene-navigation-shortcuts', 'trying-to-untag']
const zoomFacePromptIds: readonly PromptType[] = ['traverse-zoomed-faces', 'zoom-to-face']
const fileSelectionPromptIds: readonly PromptType[] = ['individual-file-selected']

const anchors = [
  { at: 'bottom-8 left-6', promptType: zoomFacePromptIds, orientation: 'right', alignment: 'end' },
  {
    at: 'right-0 bottom-[11px]',
    promptType: fileSelectionPromptIds,
    orientation: 'left',
    alignment: 'end',
    offset: 11,
  },
  { at: 'top-[10px] left-6', promptType: sceneNavigationPromptIds, orientation: 'right', alignment: 'start' },
  {
    at: 'right-0 top-[11px]',
    promptType: 'closeups-panel',
    orientation: 'left',
    alignment: 'start',
    offset: 48,
    noArrow: false,
    arrowSideInset: 19,
  },
] as const

/** The places over the large picture where prompts explain its keys. */
export const ViewerPromptAnchors = () =>
  anchors.map(({ at, ...bubble }) => (
    <div key={at} className={`pointer-events-auto absolute ${at}`}>
      <PromptBubble noArrow {...bubble} />
    </div>
  ))
