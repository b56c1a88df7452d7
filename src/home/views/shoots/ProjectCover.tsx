import { type ReactNode, useState } from 'react'
import type { Project } from '../../../projects/model/project.ts'
import { missingImagePicture } from '../../../ui/pictures/missingImagePicture.ts'
import { keepCover, projectCoverUrl } from '../../covers.ts'

const cover = 'size-full object-cover object-[50%_30%]' // heads are above the middle

interface ProjectCoverProps {
  project: Project
  /** Shown when there is no cover. */
  children?: ReactNode
}

/** The best photograph of a shoot. Its card never waits for it. */
export function ProjectCover({
  project,
  children = <img src={missingImagePicture} alt="" className={cover} />,
}: ProjectCoverProps) {
  const address = projectCoverUrl(project)
  const [failed, setFailed] = useState<string>()
  if (failed === address) return children
  return (
    <img
      src={address}
      alt=""
      draggable={false}
      onLoad={({ currentTarget }) => keepCover(currentTarget)}
      onError={() => setFailed(address)}
      className={cover}
    />
  )
}
