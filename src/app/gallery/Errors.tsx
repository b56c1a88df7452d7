/*
 * Opens the full ErrorScreen from the gallery, with or without a code. It is rendered through a
 * portal into another host element, inside a ThemeRoot of its own, and its secondary action closes
 * it.
 */
import { useState } from 'react'
import { createPortal } from 'react-dom'
import { Button } from '../../ui/buttons/Button.tsx'
import { ErrorScreen } from '../../ui/errors/ErrorScreen.tsx'
import { usePortalHost } from '../../ui/portalHost.ts'
import { ThemeRoot } from '../../ui/ThemeRoot.tsx'
import { Sample } from './Sample.tsx'

export function Errors() {
  // Holds three states: undefined means closed, a string is the code to show, and false opens the
  // screen without a code. This is why the check below compares with undefined; a plain truth test
  // would never show the screen for false.
  const [errorCode, setErrorCode] = useState<string | false>()
  const portalHost = usePortalHost()
  return (
    <Sample name="ErrorScreen">
      {['ERR105', ''].map(code => (
        <Button key={code} compact variant="secondary" onClick={() => setErrorCode(code || false)}>
          {code || 'without code'}
        </Button>
      ))}
      {errorCode !== undefined &&
        portalHost &&
        createPortal(
          <ThemeRoot>
            <ErrorScreen errorCode={errorCode} secondaryAction={() => setErrorCode(undefined)} />
          </ThemeRoot>,
          portalHost,
        )}
    </Sample>
  )
}
