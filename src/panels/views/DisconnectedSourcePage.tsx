import { useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { selectActiveProject } from '../../projects/select.ts'
import { changeProjectSource, fetchProjects } from '../../projects/state.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { LostDriveIllustration } from '../../ui/icons/LostDriveIllustration.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

const BUSY_MS = 1000

/** In place of the photographs while their folder cannot be found. */
export function DisconnectedSourcePage() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const project = useSelector(selectActiveProject)
  const [isChecking, setChecking] = useState(false)
  const check = () => {
    setChecking(true)
    dispatch(fetchProjects())
    setTimeout(setChecking, BUSY_MS, false)
  }
  return (
    <main className="flex grow flex-col items-center justify-center gap-6 px-8 pb-12 text-center">
      <span role="img" aria-label={t('projects.disconnectedSource.illustrationAlt')}>
        <LostDriveIllustration />
      </span>
      <h1 className="font-semibold text-22">
        <Message id="projects.disconnectedSource.heading" />
      </h1>
      <div className="flex max-w-[34rem] flex-col gap-2 text-14">
        <p>
          <Message id="projects.disconnectedSource.hintExternal" />
        </p>
        <p>
          <Message id="projects.disconnectedSource.hintMoved" />
        </p>
      </div>
      <div className="flex flex-wrap justify-center gap-4">
        <Button onClick={check} disabled={isChecking} loading={isChecking}>
          <Message id="projects.disconnectedSource.checkAgain" />
        </Button>
        <Button variant="secondary" onClick={() => project && dispatch(changeProjectSource({ id: project.id }))}>
          <Message id="projects.disconnectedSource.selectSourceFolder" />
        </Button>
      </div>
    </main>
  )
}
