/*
 * Turns a report of missing space into the options of an info dialog. The exported function passes
 * the fields of the report as props to a component, which shows either one general message or a
 * list with a line for each volume.
 */
import type { MissingSpace } from '../../../platform/engine/contract.ts'
import { FormattedNumberDisplay } from '../../ui/locales/FormattedNumberDisplay.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import type { ConfirmationOptions } from '../../ui/modal/requests.ts'

/** Returns the dialog that explains why copying cannot start. */
export const insufficientSpaceNotice = (space: MissingSpace): ConfirmationOptions => ({
  type: 'info',
  title: <Message id="ingest.insufficientSpace.title" />,
  description: <InsufficientSpaceDetails {...space} />,
  confirmText: <Message id="ingest.insufficientSpace.confirm" />,
})

/**
 * Gives an element, not a string, so a size is placed inside a translated message as one of its
 * values.
 */
const size = (bytes: number) => <FormattedNumberDisplay value={bytes} unit="bytes" />

function InsufficientSpaceDetails({ insufficient_volumes: volumes, space_required, ingest_size }: MissingSpace) {
  // With no volumes to name, the total space required is the only figure shown. Otherwise the
  // intro gives the size of the copy instead, and each volume has its own figures.
  if (!volumes.length)
    return <Message id="ingest.insufficientSpace.description" values={{ spaceRequired: size(space_required) }} />
  return (
    <div className="flex flex-col gap-4">
      <p>
        <Message id="ingest.insufficientSpace.intro" values={{ amount: size(ingest_size) }} />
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

type Volume = MissingSpace['insufficient_volumes'][number]

/**
 * The path is shown when the name is undefined.
 */
function VolumeLine({ path, name = path, reason, free_bytes, additional_bytes }: Volume) {
  // Returns before the sizes are formatted, so an unavailable volume is named without any byte
  // counts.
  if (reason === 'unavailable') return <Message id="ingest.insufficientSpace.line.unavailable" values={{ name }} />
  const values = { name, free: size(free_bytes), more: size(additional_bytes) }
  return <Message id="ingest.insufficientSpace.line.insufficient" values={values} />
}
