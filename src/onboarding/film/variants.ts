import { ownPresetFilm } from '../../guidance/films.ts'
import type { MessageId } from '../../ui/locales/messages.ts'

/** A chapter from `start` up to, but not including, `end`, in seconds. */
export interface VideoChapter {
  start: number
  end: number
  text: MessageId
}

const chapters = (bounds: readonly (readonly [number, number])[], text: (chapter: number) => MessageId) =>
  bounds.map(([start, end], index) => ({ start, end, text: text(index + 1) }))

/** The video about personal AI presets for experienced users. */
export const experiencedUserEditOptOutVideo = {
  topicPrefix: 'apc_experienced_user_onboarding_video',
  pitchSrc: 'media/apc-opt-out-existing-user-onboarding-part-1.webm',
  pitchLengthSeconds: 29,
  pitchChapters: chapters(
    [
      [0, 5],
      [5, 11],
      [11, 17],
      [17, 23],
      [23, 27],
      [27, 29],
    ],
    chapter => `projects.experiencedUserEditOptOutVideo.chapter${chapter as 1 | 2 | 3 | 4 | 5 | 6}Subtitle`,
  ),
  nextButtonText: 'projects.experiencedUserEditOptOutVideo.nextButton',
  explainerText: 'projects.experiencedUserEditOptOutVideo.explainer',
  actionScreenText: 'projects.experiencedUserEditOptOutVideo.actionScreenText',
} as const

/** The video for accounts that are less than a month old. */
export const newUserEditOptOutVideo = {
  topicPrefix: 'apc_new_user_onboarding_video',
  pitchSrc: ownPresetFilm,
  pitchLengthSeconds: 32,
  pitchChapters: chapters(
    [
      [0, 2],
      [2, 9],
      [9, 11],
      [11, 16],
      [16, 23],
      [23, 29],
      [29, 32],
    ],
    chapter => `projects.newUserEditOptOutVideo.chapter${chapter as 1 | 2 | 3 | 4 | 5 | 6 | 7}Subtitle`,
  ),
  nextButtonText: 'projects.newUserEditOptOutVideo.nextButton',
  explainerText: 'projects.newUserEditOptOutVideo.explainer',
  actionScreenText: 'projects.newUserEditOptOutVideo.actionScreenText',
} as const

export type EditOptOutVideoVariant = typeof experiencedUserEditOptOutVideo | typeof newUserEditOptOutVideo

/** The second video, which both groups see once the training has started. */
export const closingVideo = {
  src: 'media/apc-opt-out-onboarding-part-2.webm',
  lengthSeconds: 10,
  chapters: chapters(
    [
      [0, 3],
      [3, 6],
      [6, 7],
      [8, 10],
    ],
    chapter => `projects.editOptOutVideo.chapter${chapter as 1 | 2 | 3 | 4}Subtitle`,
  ),
}

/** Returns the chapter at a time. Between two chapters, the current one stays. */
export function chapterAt(all: readonly VideoChapter[], seconds: number, current: number): number {
  const found = all.findIndex(({ start, end }) => start <= seconds && seconds < end)
  return found < 0 ? current : found
}
