import { useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { selectActiveProject } from '../../projects/select.ts'
import { changeProjectSource, fetchProjects, rescanProject } from '../../projects/state.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { LostDriveIllustration } from '../../ui/icons/LostDriveIllustration.tsx'
import { EmptyView } from '../../ui/layout/EmptyView.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

const BUSY_MS = 1000

/** Shown instead of the photographs while their folder is missing or empty. */
export function DisconnectedSourcePage() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const project = useSelector(selectActiveProject)
  const isEmptied = project?.available
  const [isChecking, setChecking] = useState(false)
  const check = () => {
    setChecking(true)
    dispatch(isEmptied ? rescanProject({ id: project.id }) : fetchProjects())
    setTimeout(setChecking, BUSY_MS, false)
  }
  return (
    <EmptyView
      role="main"
      className="grow pb-12"
      picture={<LostDriveIllustration />}
      pictureLabel={t('projects.disconnectedSource.illustrationAlt')}
      heading={t(isEmptied ? 'projects.disconnectedSource.emptied.heading' : 'projects.disconnectedSource.heading')}
      actions={
        <>
          <Button onClick={check} disabled={isChecking} loading={isChecking}>
            <Message id="projects.disconnectedSource.checkAgain" />
          </Button>
          <Button variant="secondary" onClick={() => project && dispatch(changeProjectSource({ id: project.id }))}>
            <Message id="projects.disconnectedSource.selectSourceFolder" />
          </Button>
        </>
      }
    >
      {isEmptied ? (
        <p>{t('projects.disconnectedSource.emptied.hint')}</p>
      ) : (
        <>
          <p>{t('projects.disconnectedSource.hintExternal')}</p>
          <p>{t('projects.disconnectedSource.hintMoved')}</p>
        </>
      )}
    </EmptyView>
  )
}
