import { useLocation } from 'react-router'
import { Button } from '../../../ui/buttons/Button.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { folderQuestion } from '../../changingSource.ts'
import { createProjectFromDrop } from '../../create/createProject.ts'

/** Where the photographs of a new project lie. */
export function ProjectSourcePage() {
  const choose = async () => {
    const folder = await folderQuestion.ask?.()
    if (folder) await createProjectFromDrop([folder], {})
  }
  return (
    <main className="flex h-full flex-col items-center justify-center gap-8">
      <h1 className="font-light text-26">
        <Message id="newProject.source.select.title" />
      </h1>
      <Button onClick={choose}>
        <Message id="newProject.source.select.button" />
      </Button>
      {useLocation().state?.importError && (
        <p className="text-14">
          <Message
            id="newProject.importError.unsupportedFiletypes"
            values={{ link: supported => <span>{supported}</span> }}
          />
        </p>
      )}
    </main>
  )
}
