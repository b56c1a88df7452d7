import type { Answer } from '../../../platform/engine/contract.ts'
import { type CardImage, cardImages } from './cardImages.ts'

/** Photographs that were taken on a card without a long break. */
export interface IngestSession {
  id: string
  /** The time of the camera, without a time zone. */
  startTime: string
  endTime: string
  count: number
  images: readonly CardImage[]
  /** Some of the photographs, as previews. */
  previews: readonly CardImage[]
}

/** Returns the sessions, newest first. */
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

/** Returns how many times the session passes midnight. */
export const daysBetween = ({ startTime, endTime }: IngestSession): number =>
  Math.floor(millisecondsOf(endTime) / DAY) - Math.floor(millisecondsOf(startTime) / DAY)

/** The session's properties for usage events. */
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
