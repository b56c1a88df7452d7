import { LogOut, Settings, UserRound } from 'lucide-react'
import { useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { openMyAccount } from '../../clients/signIn/accountPages.ts'
import { selectActiveAccountId, selectUser } from '../../clients/signIn/select.ts'
import { requestLogout } from '../../core/actions.ts'
import { MenuShortcutHint } from '../../ui/keys/MenuShortcutHint.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../ui/menus/DropdownMenu.tsx'
import { IconLabel } from '../../ui/menus/MenuParts.tsx'
import { useShowModal } from '../../ui/modal/useModal.ts'

export function AccountMenuButton() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const accountId = useSelector(selectActiveAccountId)
  const showModal = useShowModal()
  const [open, setOpen] = useState(false)
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      label={t('toolbar.button.account.tooltip')}
      testId="account-button"
      icon={<UserRound size={15} strokeWidth={1.5} />}
      alignment="bottom-end"
      buttonClassName="flex size-[22px] items-center justify-center rounded-3 hover:bg-black/10 dark:hover:bg-white/15"
      buttonTooltipText={t('toolbar.button.account.tooltip')}
      items={[
        { type: 'custom', content: <AccountMenuUser /> },
        {
          type: 'item',
          content: (
            <IconLabel
              icon={<UserRound size={14} strokeWidth={1.5} />}
              text={<Message id="toolbar.menu.account.myAccount" />}
            />
          ),
          onClick: () => void openMyAccount(accountId),
        },
        {
          type: 'item',
          testId: 'account-menu-preferences-button',
          content: (
            <span className="flex w-full items-center">
              <IconLabel
                icon={<Settings size={14} strokeWidth={1.5} />}
                text={<Message id="toolbar.menu.account.preferences" />}
              />
              <MenuShortcutHint shortcut="show-preferences" />
            </span>
          ),
          onClick: () => showModal({ type: 'preferences' }),
        },
        {
          type: 'item',
          testId: 'account-menu-logout',
          content: (
            <IconLabel
              icon={<LogOut size={14} strokeWidth={1.5} />}
              text={<Message id="toolbar.menu.account.logout" />}
            />
          ),
          onClick: () => void dispatch(requestLogout()),
        },
      ]}
    />
  )
}

function AccountMenuUser() {
  const { t } = useTranslation()
  const user = useSelector(selectUser)
  return (
    <section
      aria-label={t('toolbar.userInfo.ariaLabel')}
      data-private=""
      className="mb-1 border-cinderBlock border-b px-4 pt-2 pb-3 text-gumboot dark:border-white/10 dark:text-cinderBlock"
    >
      <div className="font-semibold text-14">{[user?.['f-name'], user?.['l-name']].filter(Boolean).join(' ')}</div>
      <div className="text-12">{user?.email}</div>
    </section>
  )
}
