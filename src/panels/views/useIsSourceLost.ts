import { useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { unavailableFrom } from '../../projects/model/project.ts'
import { selectActiveProject } from '../../projects/select.ts'

/** Returns whether the photographs of the open project are unavailable. */
export function useIsSourceLost(): boolean {
  const project = useSelector(selectActiveProject)
  const lostAt = project ? unavailableFrom(project) : Infinity
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (lostAt === Infinity) return
    const timer = setTimeout(() => setNow(Date.now()), lostAt - Date.now())
    return () => clearTimeout(timer)
  }, [lostAt])
  return Math.max(now, Date.now()) >= lostAt
}
