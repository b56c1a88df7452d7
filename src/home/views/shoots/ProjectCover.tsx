import { type ReactNode, useState } from 'react'
import type { Project } from '../../../projects/model/project.ts'
import { cn } from '../../../ui/cn.ts'
import { missingImagePicture } from '../../../ui/pictures/missingImagePicture.ts'
import { keepCover, projectCoverUrl } from '../../covers.ts'

const cover = 'size-full object-cover object-[50%_30%]' // keeps heads visible, which are usually above the middle

interface ProjectCoverProps {
  project: Project
  /** Shown until there is a cover. */
  children?: ReactNode
}

/** Shows the best photograph of a shoot. The card appears without waiting for it. */
export function ProjectCover({ project, children }: ProjectCoverProps) {
  const address = projectCoverUrl(project)
  const [outcome, setOutcome] = useState({ address: '', isThere: false })
  const isKnown = outcome.address === address
  if (isKnown && !outcome.isThere) return children ?? <img src={missingImagePicture} alt="" className={cover} />
  return (
    <>
      {!isKnown && children}
      <img
        src={address}
        alt=""
        draggable={false}
        onLoad={({ currentTarget }) => {
          keepCover(currentTarget)
          setOutcome({ address, isThere: true })
        }}
        onError={() => setOutcome({ address, isThere: false })}
        className={cn(cover, !isKnown && children && 'hidden')}
      />
    </>
  )
}
