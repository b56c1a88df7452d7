import { useEffect, useRef, useState } from 'react'
import { isInHouseBuild } from '../../core/platform.ts'
import { chatAddress, connectCustomerChat, customerChat, onCustomerChat } from './customerChat.ts'

/** The company's own staff use a chat of their own. */
const chatAppId = () =>
  isInHouseBuild() ? import.meta.env?.VITE_INTERNAL_CHAT_APP_ID : import.meta.env?.VITE_CHAT_APP_ID

/** Returns the settings that every mount of the chat sends. */
export const customerChatSettings = () => ({
  hide_default_launcher: true,
  tessary_app_version: globalThis.tessaryApi?.app.version,
  tessary_prototype_name: globalThis.tessaryApi?.prototypeName || null,
})

interface CustomerChatWidgetMountProps {
  /** Settings about the photographer and the language. */
  settings?: object
}

/** Holds the support chat, which is hidden until it is opened. */
export function CustomerChatWidgetMount({ settings }: CustomerChatWidgetMountProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const disconnect = useRef<() => void>(undefined)
  const isBooted = useRef(false)
  const [isShown, setShown] = useState(false)

  useEffect(() => onCustomerChat(event => setShown(event === 'show')), [])
  useEffect(() => () => disconnect.current?.(), [])
  const record = JSON.stringify({
    app_id: chatAppId(),
    ...customerChatSettings(),
    ...settings,
  })
  useEffect(() => {
    customerChat(isBooted.current ? 'update' : 'boot', JSON.parse(record))
    isBooted.current = true
  }, [record])

  if (!chatAddress) return null
  return (
    <iframe
      ref={frame}
      title="Support"
      src={chatAddress.href}
      sandbox="allow-scripts allow-same-origin allow-forms allow-popups"
      onLoad={() => {
        disconnect.current?.()
        disconnect.current = connectCustomerChat(frame.current!.contentWindow!)
      }}
      hidden={!isShown}
      className="fixed right-4 bottom-4 z-[1001] h-[min(700px,80vh)] w-[400px] rounded-md border-0 shadow-modal"
    />
  )
}
