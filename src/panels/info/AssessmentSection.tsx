/*
 * Shows what the engine made of the active photograph as a section of the info panel: the result,
 * the rank within its scene and an explanation. `useVerdict` supplies the detailed class and the
 * scene, and the simpler `firstPassResult` of the photograph stands in if there is no class.
 * Without a scene, or with neither result, the whole section is left out.
 */
import type { ReactNode } from 'react'
import { classIcon, firstPassPlusLabelIds } from '../../assessments/model/classes.ts'
import { rankWithin } from '../../filters/model/sceneSizes.ts'
import type { Asset } from '../../images/model/image.ts'
import { PanelSectionHeader } from '../../ui/layout/SidePanelFrame.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { FirstPassAssessmentLabel } from '../../ui/ratings/firstPassAssessment.tsx'
import { useVerdict } from '../verdicts/useVerdict.ts'
import { decorateFirstPassResult, firstPassLetters } from '../verdicts/VerdictText.tsx'
import { VerdictLine } from '../verdicts/VerdictTooltip.tsx'
import { InfoRow } from './ShotInfoRow.tsx'

/** The engine's verdict on the photograph, and its rank in the scene. */
export function AssessmentSection({ image }: { image: Asset }) {
  // The hook has to stay above the early return, because React needs the same hooks in each
  // render.
  const { type, isInHighlightScene, scene } = useVerdict(image)
  const { firstPassResult } = image
  if (!scene || !(type || firstPassResult)) return null
  // The rank has to come from the same pass as the result shown, so the later pass counts only if
  // there is a `type`. `??` keeps a rank of 0, which is the best one and is shown as 1; `||` would
  // drop it. If `rank` is undefined, the row is omitted.
  const rank = rankWithin((type && image.firstPassPlusResult?.sceneRank) ?? image.sceneRank, scene.totalSize)
  return (
    <section>
      <PanelSectionHeader borderTop headerText={<Message id="infoPanel.assessments.heading" />} />
      <dl className="py-3 text-12">
        <Item name="result">
          {type ? (
            <FirstPassAssessmentLabel assessmentType={classIcon(type)} inHighlightScene={isInHighlightScene}>
              <Message id={firstPassPlusLabelIds[type]} />
            </FirstPassAssessmentLabel>
          ) : (
            <Message
              id="infoPanel.assessments.item.result.value"
              values={{
                decorate: decorateFirstPassResult(firstPassResult),
                firstPassResult: firstPassLetters[firstPassResult!],
              }}
            />
          )}
        </Item>
        {rank !== undefined && (
          <Item name="rank">
            <Message
              id="infoPanel.assessments.item.rank.value"
              values={{
                sceneRank: rank + 1,
                sceneSize: scene.totalSize,
                sceneIsFiltered: String(scene.filteredSize !== scene.totalSize),
                sceneSizeFiltered: scene.filteredSize,
              }}
            />
          </Item>
        )}
        <Item name="explained">
          <VerdictLine image={image} place="infoPanel" />
        </Item>
      </dl>
    </section>
  )
}

/**
 * `name` selects the label's text, so a new row needs a text under the same name.
 */
const Item = ({ name, children }: { name: 'result' | 'rank' | 'explained'; children: ReactNode }) => (
  <InfoRow label={<Message id={`infoPanel.assessments.item.${name}.label`} />}>
    <div className="min-w-0">{children}</div>
  </InfoRow>
)
