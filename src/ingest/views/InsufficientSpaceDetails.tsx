import { FormattedNumberDisplay } from '../../ui/locales/FormattedNumberDisplay.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import type { ConfirmationOptions } from '../../ui/modal/requests.ts'
import type { InsufficientSpace, InsufficientVolume } from '../model/space.ts'

/** The dialog that says why copying cannot begin. */
export const insufficientSpaceNotice = (space: InsufficientSpace): ConfirmationOptions => ({
  type: 'info',
  title: <Message id="ingest.insufficientSpace.title" />,
  description: <InsufficientSpaceDetails {...space} />,
  confirmText: <Message id="ingest.insufficientSpace.confirm" />,
})

const size = (bytes: number) => <FormattedNumberDisplay value={bytes} unit="bytes" />

function InsufficientSpaceDetails({ volumes, diskSpaceRequired, ingestSize }: InsufficientSpace) {
  if (!volumes.length)
    return <Message id="ingest.insufficientSpace.description" values={{ spaceRequired: size(diskSpaceRequired) }} />
  return (
    <div className="flex flex-col gap-4">
      <p>
        <Message id="ingest.insufficientSpace.intro" values={{ amount: size(ingestSize) }} />
      </p>
      <ul className="list-disc pl-5">
        {volumes.map(volume => (
          <li key={volume.path}>
            <VolumeLine {...volume} />
          </li>
        ))}
      </ul>
      <p>
        <Message id="ingest.insufficientSpace.footer" />
      </p>
    </div>
  )
}

function VolumeLine({ path, name = path, reason, freeBytes, additionalBytes }: InsufficientVolume) {
  if (reason === 'unavailable') return <Message id="ingest.insufficientSpace.line.unavailable" values={{ name }} />
  const values = { name, free: size(freeBytes), more: size(additionalBytes) }
  return <Message id="ingest.insufficientSpace.line.insufficient" values={values} />
}
