import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { fileTypeCountsList } from './model/fileTypes.ts'

interface FileListProps {
  id: 'images.delete.failure' | 'images.delete.success'
  counts: Record<string, number>
  /** Whether the operation failed because the disk is full. */
  isFull?: boolean
}

/** Lists how many files of each type were processed. */
export const FileList = (props: FileListProps) => <Text {...props} />

function Text({ id, counts, isFull }: FileListProps) {
  const { locale } = useTranslation()
  return (
    <>
      <Message id={id} values={fileTypeCountsList(locale, counts)} />
      {isFull && (
        <>
          {'. '}
          <Message id="images.delete.diskFull" />
        </>
      )}
    </>
  )
}
