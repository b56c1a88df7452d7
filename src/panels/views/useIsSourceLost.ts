import { useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { isDiscoveryOver } from '../../projects/model/project.ts'
import { selectActiveProject } from '../../projects/select.ts'

/** A disk that must wake up counts as away for a moment. */
const WAKING_MS = 10_000

/** The photographs of the open project cannot be had: their folder is away for good, or holds none. */
export function useIsSourceLost(): boolean {
  const project = useSelector(selectActiveProject)
  const awaySince = project?.awaySince
  const [now, setNow] = useState(Date.now)
  const lostAt = awaySince === undefined ? undefined : awaySince + WAKING_MS
  useEffect(() => {
    if (lostAt === undefined) return
    const timer = setTimeout(() => setNow(Date.now()), lostAt - Date.now())
    return () => clearTimeout(timer)
  }, [lostAt])
  if (project && isDiscoveryOver(project) && !project.assetCount) return true
  return lostAt !== undefined && Math.max(now, Date.now()) >= lostAt
}
