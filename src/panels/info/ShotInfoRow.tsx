import type { ReactNode } from 'react'
import { Message } from '../../ui/locales/Message.tsx'
import type { ShotInfoName } from './model/shotInfo.ts'

export function ShotInfoRow({ name, children }: { name?: ShotInfoName | 'filename' | 'folder'; children: ReactNode }) {
  return (
    <div className="flex gap-2 px-3 py-[3px]">
      <dt className="w-[35%] shrink-0 text-right text-11 text-shadyLady leading-[18px] dark:text-tyranus">
        {name && <Message id={`infoPanel.shotInfo.${name}`} />}
      </dt>
      <dd className="flex min-w-0 break-words leading-[18px]">{children}</dd>
    </div>
  )
}
