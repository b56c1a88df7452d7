/*
 * Builds the short messages that follow a move between scenes or within one, from a state or image
 * list that the caller passes in. Places count from zero in the code and from one in the texts.
 * Two of the messages go to the toast over the large picture. The one for scenes that are not
 * available goes to the general error toast instead, and its wording depends on the view and on
 * the arrow key setting.
 */
import { selectArrowControlSetting, selectEffectiveShortcuts } from '../commands/select.ts'
import { platform } from '../core/platform.ts'
import type { RootState } from '../core/store.ts'
import { selectPassingScenes } from '../filters/scenes.ts'
import { selectIsScenesView } from '../filters/select.ts'
import { ArrowControlSetting } from '../preferences/model/preferences.ts'
import { selectLocale } from '../preferences/select.ts'
import { selectIsSceneRankingReady } from '../projects/select.ts'
import { formatShortcutForDisplay } from '../ui/keys/shortcuts.ts'
import { translatorFor } from '../ui/locales/plainText.ts'
import { toast } from '../ui/toasts/toast.ts'
import { type ImageList, sceneEndIndex, sceneStartIndex } from './model/navigation.ts'
import { viewerToastHandle } from './viewerToast.ts'

// Texts that tell where a move between or within scenes has led.

/** Shows the number of a scene. The total follows once all scenes are ranked, since it may change until then. */
export function showSceneToast(state: RootState, index: number): void {
  const hasTotal = String(selectIsSceneRankingReady(state))
  // Index 0 is shown as scene 1. The total counts only the scenes that pass the filters, and it is
  // handed over even while `hasTotal` is 'false'.
  const values = { scene: index + 1, total: selectPassingScenes(state).length, hasTotal }
  viewerToastHandle.showTextToast({ id: 'viewer.toast.sceneNav', values })
}

/**
 * Both ends of the scene belong to it: with a scene from 10 to 14, the image at 12 is number 3 of
 * 5. The check compares with null because 0 is a valid start. Without a scene around `at`, nothing
 * is shown.
 */
export function showPlaceInSceneToast(images: ImageList, at: number): void {
  const start = sceneStartIndex(at, images)
  const end = sceneEndIndex(at, images)
  if (start === null || end === null) return
  const values = { index: at - start + 1, total: end - start + 1 }
  viewerToastHandle.showTextToast({ id: 'viewer.toast.imageInSceneNav', values })
}

/** Says that the next scene is not found yet. Outside the scenes view, the text names the keys that still work. */
export async function showScenesUnavailableToast(state: RootState): Promise<void> {
  const options = { id: 'scenes-unavailable' }
  if (selectIsScenesView(state)) {
    toast.error({ messageId: 'toolbar.button.viewMode.scenesStillScanning' }, options)
    return
  }
  const scenesPlural = 'false'
  const layout = selectArrowControlSetting(state)
  if (layout === ArrowControlSetting.userCustom) {
    const shortcuts = selectEffectiveShortcuts(state)
    // Only this branch waits, so its toast appears later than the call. The keys still come from
    // the state that was passed in, not from the state after the wait.
    const t = await translatorFor(selectLocale(state), platform)
    // The order of the two ids matters, since the result is taken apart by position.
    const [previousKey, nextKey] = (['previous-image', 'next-image'] as const).map(
      id => formatShortcutForDisplay(shortcuts[id]!, t, platform).comboString,
    ) as [string, string]
    const values = { scenesPlural, previousKey, nextKey }
    toast.error({ messageId: 'viewer.toast.scenesUnavailable.customPreference', values }, options)
  } else toast.error({ messageId: texts[layout], values: { scenesPlural } }, options)
}

/**
 * The custom setting has no entry here, because its text needs the names of the keys and is built
 * in the branch above. A further setting needs an entry here or a branch of its own.
 */
const texts = {
  [ArrowControlSetting.imageLeftRightFaceUpDown]: 'viewer.toast.scenesUnavailable.leftRightPreference',
  [ArrowControlSetting.imageUpDownFaceLeftRight]: 'viewer.toast.scenesUnavailable.upDownPreference',
} as const
