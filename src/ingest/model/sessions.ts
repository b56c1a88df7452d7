import type { Answer } from '../../../platform/engine/contract.ts'
import { type CardImage, cardImages } from './cardImages.ts'

/** What was photographed on a card in one go. */
export interface IngestSession {
  id: string
  /** Of the camera, without a zone. */
  startTime: string
  endTime: string
  count: number
  images: readonly CardImage[]
  /** A few of them. */
  previews: readonly CardImage[]
}

/** The newest first. */
export function normalizeIngestSessions({ data, included = [] }: Answer<'listIngestSessions'>): IngestSession[] {
  const images = cardImages(included)
  return data
    .map(({ id, attributes, relationships }) => {
      const named = (list: string) =>
        [relationships?.[list]?.data ?? []].flat().flatMap(({ id }) => images.get(id) ?? [])
      return {
        id,
        startTime: attributes.start_time,
        endTime: attributes.end_time,
        count: attributes.count,
        images: named('assets'),
        previews: named('preview_assets'),
      }
    })
    .sort((one, other) => (one.startTime < other.startTime ? 1 : -1))
}

export const countPhotos = (sessions: readonly IngestSession[]) => sessions.reduce((sum, { count }) => sum + count, 0)

const millisecondsOf = (time: string) => Date.parse(`${time}Z`)
const MINUTE = 60_000
const DAY = 1440 * MINUTE

export function durationOf({ startTime, endTime }: IngestSession): { hours: number; minutes: number } {
  const minutes = Math.floor((millisecondsOf(endTime) - millisecondsOf(startTime)) / MINUTE)
  return { hours: Math.floor(minutes / 60), minutes: minutes % 60 }
}

/** How often midnight struck meanwhile. */
export const daysBetween = ({ startTime, endTime }: IngestSession): number =>
  Math.floor(millisecondsOf(endTime) / DAY) - Math.floor(millisecondsOf(startTime) / DAY)

/** As usage events tell of it. */
export function sessionAnalytics({ startTime, endTime, count }: IngestSession, isChosen: boolean) {
  const [day, from] = startTime.split('T')
  return {
    session_id: `${day}_${from}_${endTime.split('T')[1]}`,
    start_ms: millisecondsOf(startTime),
    end_ms: millisecondsOf(endTime),
    photo_count_total: count,
    preselected: isChosen,
  }
}
