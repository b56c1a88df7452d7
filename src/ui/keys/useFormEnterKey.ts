import { useEffect, useRef } from 'react'
import { useDocumentKey } from './useDocumentKey.ts'
import { useEnterKey } from './useEnterKey.ts'

/**
 * Runs the main action of a form with many controls when Enter is pressed. For users who go through the form with Tab,
 * Enter presses the focused control instead, so that nobody sends thousands of files by mistake.
 */
export function useFormEnterKey(callback: () => void, enabled = true): void {
  const isTabbing = useRef(false)
  useDocumentKey('Tab', () => {
    isTabbing.current = true
  })
  useEffect(() => {
    const stop = () => {
      isTabbing.current = false
    }
    document.addEventListener('pointerdown', stop, true)
    return () => document.removeEventListener('pointerdown', stop, true)
  }, [])
  useEnterKey(
    ({ target }) => {
      const control = isTabbing.current && target instanceof Element && target.closest<HTMLElement>('button, input')
      if (control) control.click()
      else callback()
    },
    { enabled },
  )
}
