/*
 * Draws one session as a label around its check box, so that a click on the card's text or
 * previews toggles it too. The card doesn't remember whether it is chosen: the check box reports
 * the id through onToggle, and the new state comes back as isChosen. Start and end pass through
 * useCameraTime, which keeps the clock of the camera.
 */
import { cn } from '../../../ui/cn.ts'
import { Checkbox } from '../../../ui/forms/Checkbox.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { daysBetween, durationOf, type IngestSession } from '../../model/sessions.ts'
import { CardThumbnail } from '../CardThumbnail.tsx'

interface SessionCardProps {
  session: IngestSession
  isChosen: boolean
  onToggle: (id: string) => void
}

/**
 * Positions of the preview boxes. All four are drawn as soon as there is one preview, so a session
 * with two shows two thumbnails and two empty boxes, and the rows stay aligned.
 */
const PREVIEWS = [0, 1, 2, 3]

/** A session on the card: its time, number of photographs, and some previews. */
export function SessionCard({ session, isChosen, onToggle }: SessionCardProps) {
  const { t, formatNumber } = useTranslation()
  const time = useCameraTime()
  const { id, startTime, endTime, count, previews } = session
  const date = time(startTime, { day: 'numeric', month: 'short', year: 'numeric' }).toUpperCase()
  // The h23 cycle counts hours from 0 to 23 in every language, without AM or PM. The const
  // assertion keeps the literal types that Intl.DateTimeFormatOptions asks for.
  const clock = { hour: 'numeric', minute: '2-digit', hourCycle: 'h23' } as const
  const from = time(startTime, clock)
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box is in it, and has a name of its own
    <label
      data-testid={`ingest-session-${id}`}
      className={cn(
        'flex min-h-[98px] items-center gap-3 rounded-sm border p-2 pl-4',
        isChosen
          ? 'border-pukeko bg-puweto dark:border-piwakawaka dark:bg-white/10'
          : 'border-cinderBlock hover:border-robotFriend dark:border-white/10 dark:hover:border-tyranus',
      )}
    >
      <Checkbox
        isSelected={isChosen}
        onChange={() => onToggle(id)}
        aria-label={t({ id: 'ingest.session.ariaLabel', values: { date, startTime: from } })}
      />
      <span className="flex min-w-0 grow flex-col gap-1">
        <span className="text-11 text-shadyLady dark:text-cinderBlock">
          <Duration session={session} /> · {formatNumber(count)} {t({ id: 'ingest.photos', values: { count } })}
        </span>
        <span className="font-semibold text-13">
          <Message
            id="ingest.sessionTime"
            values={{ date, startTime: from, endTime: time(endTime, clock), days: daysBetween(session) }}
          />
        </span>
      </span>
      {previews.length > 0 && (
        <span className="flex shrink-0 gap-px" aria-hidden>
          {PREVIEWS.map(at => (
            <span key={at} className="flex size-20 overflow-hidden bg-ballBearing dark:bg-white/5">
              {previews[at] && <CardThumbnail image={previews[at]} imageFit="fill" />}
            </span>
          ))}
        </span>
      )}
    </label>
  )
}

/**
 * A part that is zero is left out: 2 hours and 0 minutes give the hours alone, 0 hours and 25
 * minutes the minutes alone. When both are zero, the last line still shows 0 minutes.
 */
function Duration({ session }: { session: IngestSession }) {
  const { hours, minutes } = durationOf(session)
  if (hours && minutes) return <Message id="ingest.session.duration.hoursMinutes" values={{ hours, minutes }} />
  if (hours) return <Message id="ingest.session.duration.hours" values={{ hours }} />
  return <Message id="ingest.session.duration.minutes" values={{ minutes }} />
}

/** Formats times of the camera. They have no time zone, so they are shown as they are. */
function useCameraTime() {
  const { formatDate } = useTranslation()
  // The Z makes the text a UTC time and the format prints UTC, so the two cancel out: T14:30:00
  // shows as 14:30 wherever the computer is. Dropping either one would shift the time by the
  // computer's offset. The text must not carry a zone already.
  return (time: string, format: Intl.DateTimeFormatOptions) => formatDate(`${time}Z`, { ...format, timeZone: 'UTC' })
}
