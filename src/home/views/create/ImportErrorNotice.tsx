import type { ProjectError } from '../../../projects/model/progress.ts'
import { useUiHost } from '../../../ui/host.tsx'
import { WarningCircleIcon } from '../../../ui/icons/WarningCircleIcon.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { SOURCE_PROBLEM_TEXTS } from '../../model/sourceProblem.ts'

/** The article in the help centre about supported cameras and files. Without it, the text has no link. */
const article: string | undefined = import.meta.env.VITE_SUPPORTED_FILES_ARTICLE

/** Says why the last folder could not become a project. Other errors have been shown when they occurred. */
export function ImportErrorNotice({ error }: { error: ProjectError }) {
  const { openLink } = useUiHost()
  const isUnreadable = error.name === 'UNREADABLE_FOLDER'
  if (error.name !== 'UNSUPPORTED_FILETYPES' && !isUnreadable) return null
  const link = (text: React.ReactNode) =>
    article ? (
      <button type="button" className="underline" onClick={() => openLink(article)}>
        {text}
      </button>
    ) : (
      text
    )
  return (
    <div
      role="alert"
      className="mt-8 flex max-w-130 items-center gap-3 rounded-sm border border-voltorb px-4 py-3 text-left text-14 leading-5"
    >
      <WarningCircleIcon circleClassName="fill-voltorb" markClassName="fill-white" />
      <span>
        {isUnreadable ? (
          <Message id={SOURCE_PROBLEM_TEXTS.unreadable} />
        ) : (
          <Message id="newProject.importError.unsupportedFiletypes" values={{ link }} />
        )}
      </span>
    </div>
  )
}
