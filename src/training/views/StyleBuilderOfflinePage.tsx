/*
 * Shows an error screen with two ways out: leave, or browse the previews of a style that already
 * has a model. Both ways blur and close the active tab first.
 */
import { useSelector } from 'react-redux'
import { tabManager } from '../../projects/tabManager.ts'
import { sortProfiles } from '../../styles/model/profile.ts'
import { openStylePreviews } from '../../styles/previews.ts'
import { selectCachedProfiles } from '../../styles/profiles.ts'
import { useRouteStyle } from '../../styles/routeStyle.ts'
import { ErrorScreen } from '../../ui/errors/ErrorScreen.tsx'
import { Message } from '../../ui/locales/Message.tsx'

/** Replaces pages that need the network. */
export function StyleBuilderOfflinePage() {
  const style = useRouteStyle()
  const profiles = useSelector(selectCachedProfiles)
  const trigger = 'style_builder_offline'
  const leave = () => {
    // Read before `blur`, since afterwards the tab to close would no longer be the active one.
    const active = tabManager.getActiveTab()
    tabManager.blur({ trigger })
    if (active) tabManager.close(active, { trigger })
  }
  const browse = () => {
    // The old tab goes first, so that closing it cannot disturb the previews opened below.
    leave()
    // The route's style may lack the field altogether, hence the `in` check.
    const own = 'hasModel' in style && style.hasModel ? style : undefined
    // Prefers the style of this page, then takes the first one with a model in the sorted order.
    const shown = own ?? sortProfiles(profiles).find(({ hasModel }) => hasModel)
    openStylePreviews(shown?.id ?? '', trigger)
  }
  return (
    <ErrorScreen
      skipImage
      title={<Message id="profiles.newProfile.offline.title" />}
      explainer={<Message id="profiles.newProfile.offline.explainer" />}
      secondaryActionMessage={<Message id="profiles.newProfile.offline.cancel" />}
      secondaryAction={leave}
      primaryActionMessage={<Message id="profiles.newProfile.offline.browse" />}
      primaryAction={browse}
    />
  )
}
