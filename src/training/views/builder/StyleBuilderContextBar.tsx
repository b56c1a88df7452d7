/*
 * Renders the header of the style builder: the tabs on the left and the editable style name in the
 * middle. The current activity lives in the parent; a click on the add or review tab passes the
 * new one up and then reports the click. The preview tab differs, since it opens the previews and
 * leaves the activity as it is. Renaming goes straight to the profile update request, not through
 * the builder's form.
 */
import { useDispatch } from 'react-redux'
import type { AppDispatch } from '../../../core/store.ts'
import { openStylePreviews } from '../../../styles/previews.ts'
import { styleQueries } from '../../../styles/profiles.ts'
import { useCurrentStyleIds, useIsStyleModificationRoute, useRouteStyle } from '../../../styles/routeStyle.ts'
import {
  AddImagesIcon,
  ContextBarTab,
  ContextBarTabs,
  EditableStyleName,
  ReviewImagesIcon,
  TabIconLabel,
} from '../../../styles/views/contextBar.tsx'
import { GridIcon } from '../../../ui/icons/commonIcons.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import type { TooltipProps } from '../../../ui/tooltips/Tooltip.tsx'
import { hasSelection } from '../../model/selections.ts'
import { trackTrainingView } from '../events.ts'
import { useBuilderForm } from './form.ts'
import type { BuilderActivity } from './tabMemory.ts'

interface StyleBuilderContextBarProps {
  activity: BuilderActivity
  setActivity: (activity: BuilderActivity) => void
}

/** Offers the preset's name and three tabs: add images, review them, and preview the result. */
export function StyleBuilderContextBar({ activity, setActivity }: StyleBuilderContextBarProps) {
  const style = useRouteStyle()
  const [style_id, style_creation_id] = useCurrentStyleIds()
  const isModification = useIsStyleModificationRoute()
  const { selections } = useBuilderForm().values
  const dispatch = useDispatch<AppDispatch>()
  // Review needs at least one selected item, but only as an entry condition. Someone who deselects
  // everything while reviewing keeps an enabled tab, because the activity is then no longer 'add'.
  const isReviewDisabled = activity === 'add' && !Object.values(selections).some(hasSelection)
  // Clicks on the disabled review tab are reported through here too, so the flag is what tells a
  // blocked click from one that switched the activity.
  const tell = (button: 'add' | 'review' | 'preview') =>
    trackTrainingView(`style_${button}_button_clicked`, {
      style_id,
      style_creation_id,
      is_review_button_disabled: isReviewDisabled,
    })
  // Returns a click handler instead of acting at once, so it can be called while rendering. The
  // event still carries the isReviewDisabled of the render in which the click happened, not that
  // of the new activity.
  const show = (next: BuilderActivity) => () => {
    setActivity(next)
    tell(next)
  }
  return (
    <header className="grid h-[76px] shrink-0 grid-cols-[1fr_minmax(0,2fr)_1fr] items-center border-cinderBlock border-b bg-white px-6 dark:border-white/10 dark:bg-plagueis">
      <ContextBarTabs>
        <ContextBarTab
          isActive={activity === 'add'}
          onClick={show('add')}
          tooltipProps={beside(<Message id="profiles.new.builder.contextBar.tabs.add.tooltip" />)}
          label={
            <TabIconLabel icon={<AddImagesIcon />} label={<Message id="profiles.new.builder.contextBar.tabs.add" />} />
          }
        />
        <ContextBarTab
          isActive={activity === 'review'}
          disabled={isReviewDisabled}
          onClick={show('review')}
          onDisabledClick={() => tell('review')}
          tooltipProps={beside(
            <Message
              id={
                isReviewDisabled
                  ? 'profiles.new.builder.contextBar.tabs.review.tooltipDisabled'
                  : 'profiles.new.builder.contextBar.tabs.review.tooltip'
              }
            />,
          )}
          label={
            <TabIconLabel
              icon={<ReviewImagesIcon />}
              label={<Message id="profiles.new.builder.contextBar.tabs.review" />}
            />
          }
        />
        {isModification && 'hasModel' in style && style.hasModel && (
          <ContextBarTab
            onClick={() => {
              // The previews need a trained model, hence the hasModel condition around this tab.
              // The 'in' checks here and at the name are needed because the route's style does not
              // have these fields in every form it takes.
              openStylePreviews(style.id, 'modify_profile_toolbar')
              tell('preview')
            }}
            tooltipProps={beside(<Message id="profiles.new.builder.contextBar.tabs.preview.tooltip" />)}
            label={
              <TabIconLabel icon={<GridIcon />} label={<Message id="profiles.new.builder.contextBar.tabs.preview" />} />
            }
          />
        )}
      </ContextBarTabs>
      <h1 className="flex justify-center font-light text-26" data-private="">
        {'name' in style && (
          <EditableStyleName
            value={style.name}
            onChange={name => void dispatch(styleQueries.endpoints.updateProfile.initiate({ id: style.id, name }))}
            inputProps={{ className: 'text-center' }}
            offlineTooltipText={<Message id="profiles.previewHeader.rename.offline.tooltip" />}
          />
        )}
      </h1>
    </header>
  )
}

/**
 * The const assertion keeps 'right' as a literal type; as a plain string it would not fit the
 * tooltip's orientation.
 */
const beside = (text: TooltipProps['text']) => ({ text, orientation: 'right' }) as const
