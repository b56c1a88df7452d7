/*
 * Requests the faces of a photograph, picks out the data of one face and shows it in a tooltip; a
 * click copies it as JSON. The pointer starts the loading, and the state keeps the result. A click
 * before the result is there makes its own request and waits for it.
 */
import { Bug } from 'lucide-react'
import { useState } from 'react'
import type { Answer } from '../../../platform/engine/contract.ts'
import { assessmentsOf } from '../../assessments/model/faces.ts'
import { request } from '../../clients/engine/request.ts'
import { copyJson } from '../../ui/debug/copyJson.ts'
import { DebugSections, type Section } from '../../ui/debug/DebugSections.tsx'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'

/**
 * Shows the engine's own data about a face, for those who tune the models. It is loaded when the pointer is over the
 * button.
 */
export function FaceDebugButton({ imageId, faceId }: { imageId: string; faceId: string }) {
  const [sections, setSections] = useState<Record<string, Section> | null>(null)
  async function read(): Promise<Record<string, Section>> {
    const { data } = await request('listFaces', {
      params: { asset: imageId },
      query: { include: 'focus,eyes,mouth,looking_down,main_subject' },
    })
    // An answer without data gives an empty record and not null, so a click that follows copies
    // this record without asking again.
    const read = data ? rawSections(data, faceId) : {}
    setSections(read)
    // The sections are returned as well as stored, because a click handler that waits for them
    // still sees the null of its own render.
    return read
  }
  return (
    <Tooltip
      orientation="left"
      text={sections && <DebugSections sections={sections} />}
      className="absolute top-1 left-1"
      onPointerEnter={() => void read()}
    >
      <button
        type="button"
        tabIndex={-1}
        aria-label="Copy what the engine says of this face"
        onClick={async () => void copyJson(sections ?? (await read()))}
        className="rounded-3 bg-arcticFox p-1 text-shadyLady hover:text-gumboot"
      >
        <Bug size={12} />
      </button>
    </Tooltip>
  )
}

function rawSections({ data, included }: Answer<'listFaces'>, faceId: string): Record<string, Section> {
  const face = data.find(({ id }) => id === faceId)
  if (!face) return {}
  // The position of the face is taken out so that it does not appear among the overall values. The
  // rest is passed on as it is, except that background gets a clearer name.
  const { xmin, xmax, ymin, ymax, background: background_face, ...overall } = face.attributes
  const sections: Record<string, Section> = {
    overall: { background_face, ...overall },
    ...assessmentsOf(faceId, included),
  }
  const subject = sections.main_subject_assessment as Record<string, number> | undefined
  // The score goes into a new object, so the assessment that was read keeps its own values.
  if (subject) sections.main_subject_assessment = { ...subject, main_subject_score: expectedScoreFromLogits(subject) }
  return sections
}

/** Combines the engine's scores into one value from 0 to 1: how much the photograph is about this person. */
function expectedScoreFromLogits({
  main = 0,
  secondary = 0,
  'not-important': other = 0,
}: Readonly<Record<string, number>>): number {
  // This is a softmax in which the secondary share counts half. If all three scores are 0, each
  // exponential is 1, and 100 * 1.5 / 3 = 50 gives 0.5. A missing score counts as 0, which still
  // has weight, since its exponential is 1.
  const [a, b, c] = [Math.exp(main), Math.exp(secondary), Math.exp(other)]
  return Math.round((100 * (a + b / 2)) / (a + b + c)) / 100
}
