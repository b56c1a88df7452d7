/*
 * Connects the support chat to the locale, the signed-in user and the shortcut overlay.
 */
import { useEffect } from 'react'
import { useSelector } from 'react-redux'
import { selectSupportJwt } from '../../clients/signIn/select.ts'
import { selectLocale } from '../../preferences/select.ts'
import { CustomerChatWidgetMount } from '../../ui/chat/CustomerChatWidgetMount.tsx'
import { customerChat, onCustomerChat } from '../../ui/chat/customerChat.ts'
import { useShortcutOverlay } from '../../ui/keys/shortcutOverlay.tsx'

/** The support chat, in the photographer's language and with their name. */
export function CustomerChatWidget() {
  // Only the language is kept: "en-GB" becomes "en".
  const [language] = useSelector(selectLocale).split('-')
  const token = useSelector(selectSupportJwt) ?? null
  const { hideShortcuts } = useShortcutOverlay()
  // The chat and the shortcuts are not shown together; opening the chat closes the overlay.
  useEffect(() => onCustomerChat(event => event === 'show' && hideShortcuts()), [hideShortcuts])
  // biome-ignore lint/correctness/useExhaustiveDependencies: it begins anew in another one
  useEffect(() => () => customerChat('hide'), [language])
  // The key mounts the chat again when the language changes, after the cleanup above has hidden
  // it.
  return <CustomerChatWidgetMount key={language} settings={{ language_override: language, user_token: token }} />
}
