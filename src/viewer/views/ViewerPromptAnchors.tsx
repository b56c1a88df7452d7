import { PromptBubble } from '../../guidance/views/PromptBubble.tsx'

/** The places over the large picture at which its keys are explained. */
export function ViewerPromptAnchors() {
  return (
    <>
      <div className="absolute bottom-8 left-6">
        <PromptBubble
          promptType={['traverse-zoomed-faces', 'zoom-to-face']}
          orientation="right"
          alignment="end"
          noArrow
        />
      </div>
      <div className="absolute right-0 bottom-[11px]">
        <PromptBubble promptType="individual-file-selected" orientation="left" alignment="end" offset={11} noArrow />
      </div>
      <div className="absolute top-[10px] left-6">
        <PromptBubble
          promptType={['scene-navigation-shortcuts', 'trying-to-untag']}
          orientation="right"
          alignment="start"
          noArrow
        />
      </div>
    </>
  )
}
