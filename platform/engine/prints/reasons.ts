// The reasons that tell which known photograph a file is.
import { basename } from 'node:path'
import { shownType } from '../folders/photographs.ts'
import { type FoundFile, isSameMoment, type KnownPhotograph } from './known.ts'
import { keyOf, type Note, sizeAndTime } from './notes.ts'

/**
 * The reasons for which a file belongs to a known photograph. The first one that tells two pairs apart decides. Only pairs
 * that `Contents` takes for possible are compared.
 */
const REASONS: ((pair: Pair) => number | boolean)[] = [
  // It was left alone, or saved anew in its place.
  ({ before, isInPlace, moment, photograph }) => isInPlace && (moment === 'exactly' || (!!before && !photograph.gone)),
  // Several photographs have changed their names in a row. A copy would have a name of its own.
  ({ before, hasNameOfAnother }) => !!before && hasNameOfAnother,
  // It was saved anew in its place by a program that leaves out the fractions of the second.
  ({ isInPlace, moment }) => isInPlace && moment === 'perhaps',
  ({ hasPrint }) => hasPrint,
  // It was saved anew in its place without any metadata.
  ({ isInPlace, isBare }) => isInPlace && isBare,
  // It was saved anew and renamed.
  ({ moment }) => (moment === 'exactly' ? 2 : moment === 'perhaps'),
  ({ photograph }) => !photograph.gone,
  // If a pair was parted, the file that is shown keeps the record.
  ({ file, photograph }) => keyOf(file.note) === shownKey(photograph),
  // These tell copies apart.
  ({ before, file }) => !!before && wasThere(file.note, before),
  ({ file, photograph }) => basename(file.path) === basename(photograph.path),
  ({ before, file }) => !!before && sizeAndTime(file.note) === sizeAndTime(before),
]

/** Returns a number in which each reason weighs more than all that follow. */
export const weightOf = (file: FoundFile, photograph: KnownPhotograph): number => {
  const pair = compare(file, photograph)
  return REASONS.reduce((weight, reason) => 4 * weight + Math.min(3, Number(reason(pair))), 0)
}

type Pair = ReturnType<typeof compare>
function compare(file: FoundFile, photograph: KnownPhotograph) {
  const { beside, candidates, former, origin, owners, path } = file
  const noteOf = ({ note }: FoundFile) =>
    Object.values(photograph.notes).find(own => keyOf(own) === keyOf(note) || (own.file && own.file === note.file))
  const isOwner = owners.includes(photograph)
  // If others are candidates, too, it may have been made of a missing photograph.
  const hasPrint = isOwner && candidates.every(other => owners.includes(other))
  const moment = isOwner ? undefined : isSameMoment(photograph.moments, origin.moments)
  const isBesideAnother = beside.some(other => other.owners.length && !other.owners.includes(photograph))
  return {
    file,
    photograph,
    /** Whether it has the photograph's name, and no file of another one beside it says that this has got the name. */
    isInPlace: path === photograph.path && (isOwner || moment === 'exactly' || !isBesideAnother),
    /** Whether the photograph has, or had, the print of the file. */
    hasPrint,
    /** The photograph's own note of this print. */
    before: hasPrint ? noteOf(file) : undefined,
    /** Whether a file that was saved anew was taken when the photograph was. */
    moment,
    /** Whether the file does not tell when it was taken, as the photograph did. */
    isBare: !isOwner && !origin.moments.length && photograph.moments.length > 0 && !photograph.gone,
    /** Whether only other photographs had the file's name. */
    hasNameOfAnother: former.length > 0 && !former.some(other => owners.includes(other)),
  }
}

const shownKey = ({ notes }: KnownPhotograph): string | undefined => {
  const note = notes[shownType(Object.keys(notes))]
  return note && keyOf(note)
}
/** Whether a file can be the one that was noted, under another name: copies that were made since are younger. */
const wasThere = ({ birthtimeMs }: Note, before: Note): boolean =>
  birthtimeMs !== undefined && birthtimeMs <= before.ctimeMs
