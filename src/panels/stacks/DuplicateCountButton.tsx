import { Layers } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useSelector, useStore } from 'react-redux'
import { trackInProject } from '../../analytics/events/track.ts'
import {
  isDuplicateDetectionEnabled,
  selectDuplicateGroupOf,
  selectDuplicateStackMode,
  selectDuplicateTotals,
  selectExpandedDuplicateGroupIds,
} from '../../assessments/select/stacks.ts'
import { truncateMiddle } from '../../core/fileNames.ts'
import { recordOf } from '../../core/records.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectImagesById } from '../../images/select.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import {
  collapseDuplicateGroup,
  expandDuplicateGroup,
  stackAllDuplicates,
  unstackAllDuplicates,
} from '../../projects/state.ts'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DropdownMenu, type DropdownMenuProps } from '../../ui/menus/DropdownMenu.tsx'
import { type DropdownItem, DropdownItemView } from '../../ui/menus/dropdownItems.tsx'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { changePrimary } from './changePrimary.ts'

interface StackButtonProps {
  image: Asset
  /** Where the button is, for usage events. */
  trigger: string
  className: string
  buttonClassName: string
  /** Shown next to the stack icon. */
  children?: ReactNode
}

/**
 * The button on the thumbnail of a near-duplicate. It expands and collapses the stack, and chooses the photograph on
 * top.
 */
export function DuplicateCountButton({ image, trigger, className, buttonClassName, children }: StackButtonProps) {
  const isStacking = useSelector(selectDuplicateStackMode) === 'stack'
  const isExpanded = useSelector(selectExpandedDuplicateGroupIds).includes(image.duplicateGroupId!)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the press from the thumbnail below, which selects by it
    // biome-ignore lint/a11y/useKeyWithClickEvents: the button inside has the keys
    <div
      className={className}
      onPointerDown={event => event.stopPropagation()}
      onClick={event => event.stopPropagation()}
      onDoubleClick={event => event.stopPropagation()}
    >
      <DuplicateGroupMenu
        image={image}
        trigger={trigger}
        testId="stack"
        buttonTabIndex={-1}
        buttonClassName={cn('flex h-[18px] min-w-[18px] items-center justify-center gap-1', buttonClassName)}
        icon={
          <>
            <Layers size={12} aria-hidden fill={isStacking && !isExpanded ? 'currentColor' : 'none'} />
            {children}
          </>
        }
      />
    </div>
  )
}

export function useIsInStack(image: Asset | null | undefined): boolean {
  const hasGroup = useSelector((state: RootState) => selectDuplicateGroupOf(state, image) !== null)
  return useSelector(isDuplicateDetectionEnabled) && hasGroup
}

type StackMenuProps = Pick<StackButtonProps, 'image' | 'trigger'> &
  Pick<
    DropdownMenuProps,
    | 'icon'
    | 'testId'
    | 'alignment'
    | 'buttonClassName'
    | 'buttonTabIndex'
    | 'buttonTooltipText'
    | 'buttonTooltipOrientation'
  >

/** The menu of a stack. The caller provides its button. */
export function DuplicateGroupMenu({ image, trigger, ...button }: StackMenuProps) {
  const { t } = useTranslation()
  const [open, setOpen] = useState(false)
  const rows = <Rows image={image} trigger={trigger} close={() => setOpen(false)} />
  return (
    <DropdownMenu
      {...button}
      open={open}
      setOpen={setOpen}
      label={t('viewer.filmstrip.openDuplicateGroupMenu')}
      offset={4}
      popupClassName="w-72"
      items={open ? [{ type: 'custom', content: rows }] : []}
    />
  )
}

interface RowsProps {
  image: Asset
  trigger: string
  close: () => void
}

function Rows({ image, trigger, close }: RowsProps) {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const showModal = useShowModal()
  const projectId = useSelector(selectActiveProjectId)
  const group = useSelector((state: RootState) => selectDuplicateGroupOf(state, image))
  const isStacking = useSelector(selectDuplicateStackMode) === 'stack'
  const isExpanded = useSelector(selectExpandedDuplicateGroupIds).includes(image.duplicateGroupId!)
  const { groupCount } = useSelector(selectDuplicateTotals)
  const { tell, isTold } = useMenuAnalytics(
    image.duplicateGroupId!,
    group?.groupSize ?? 0,
    group?.positionInGroup ?? 1,
    trigger,
  )
  if (!group || !projectId) return null
  const { groupId, primaryAssetId } = group

  const row = (action: string, content: React.ReactNode, run: () => void): DropdownItem => ({
    type: 'item',
    content,
    onClick() {
      run()
      tell(action)
    },
  })
  async function putOnTop(id: string) {
    if (!projectId || !group || id === primaryAssetId) return
    isTold.current = true // the menu closes before the answer arrives
    const error = await changePrimary(projectId, group, id)
    const change = { previous_primary_asset_id: primaryAssetId, new_primary_asset_id: id }
    tell('change_primary', { success: !error, error: error ? JSON.stringify(error) : null, ...change })
    if (error) toast.error({ messageId: 'viewer.filmstrip.changeDuplicatePrimary.failed' })
  }
  const images = selectImagesById(store.getState())
  const members = isStacking && !isExpanded ? group.memberAssetIds : []
  const rows: DropdownItem[] = [
    ...members.map(
      (id): DropdownItem => ({
        type: 'tick',
        isSelected: id === primaryAssetId,
        onClick: () => void putOnTop(id),
        content: truncateMiddle(recordOf(images, id)?.filename ?? '', 24, 11),
      }),
    ),
    ...(members.length ? [{ type: 'divider' } as const] : []),
    ...(isStacking
      ? [
          isExpanded
            ? row('stack_group', t('viewer.duplicateMenu.stackThis'), () =>
                store.dispatch(collapseDuplicateGroup({ projectId, groupId })),
              )
            : row('unstack_group', t('viewer.duplicateMenu.unstackThis'), () =>
                store.dispatch(expandDuplicateGroup({ projectId, groupId })),
              ),
          row('unstack_all', t('viewer.duplicateMenu.unstackAll'), () =>
            store.dispatch(unstackAllDuplicates({ projectId })),
          ),
        ]
      : [
          row('stack_all', t({ id: 'viewer.duplicateMenu.stackAll', values: { count: groupCount } }), () =>
            store.dispatch(stackAllDuplicates({ projectId })),
          ),
        ]),
    { type: 'divider' },
    row('open_preferences', t('viewer.duplicateMenu.preferences'), () =>
      showModal({ type: 'preferences', initialMenuItemId: 'import' }),
    ),
  ]
  return rows.map((item, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the rows keep their places while the menu is open
    <DropdownItemView key={index} item={item} isFirst={index === 0} close={close} />
  ))
}

/** Sends a usage event for each opening of the menu, with the chosen action. */
function useMenuAnalytics(group_id: string, group_size: number, position_in_group: number, trigger: string) {
  const [modal_id] = useState(() => crypto.randomUUID())
  const isTold = useRef(false)
  const tell = (action: string, more: { success?: boolean; error?: string | null } = {}) => {
    isTold.current = true
    trackInProject('duplicate_modal_outcome', {
      modal_id,
      group_id,
      group_size,
      action,
      success: true,
      error: null,
      ...more,
    })
  }
  const opened = useEffectEvent(() =>
    trackInProject('duplicate_modal_opened', { modal_id, trigger, group_id, group_size, position_in_group }),
  )
  const closed = useEffectEvent(() => {
    if (!isTold.current) tell('dismissed')
  })
  useEffect(() => {
    opened()
    return () => closed()
  }, [])
  return { tell, isTold }
}
