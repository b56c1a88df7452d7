import { useEffect, useRef } from 'react'
import { useDocumentKey } from './useDocumentKey.ts'
import { useEnterKey } from './useEnterKey.ts'

/**
 * Enter runs the main action of a form that has many controls. Whoever goes through it by Tab presses what they stand on:
 * thousands of files do not leave by a slip.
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
