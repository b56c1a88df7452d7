import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { selectIsSurveyModeOpen } from '../../ui/modal/state.ts'
import { selectActiveImageOnly } from '../../viewer/selecting.ts'
import { widenToScene } from './survey.ts'

/** What is compared is selected only while it is compared: the next star is for the one that was looked at last. */
export const surveyWorkflow = (store: AppStore) =>
  void observe(store, selectIsSurveyModeOpen, isOpen => (isOpen ? widenToScene() : selectActiveImageOnly('adhoc')))
