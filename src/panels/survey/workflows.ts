import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { selectIsSurveyModeOpen } from '../../ui/modal/state.ts'
import { selectActiveImageOnly } from '../../viewer/selecting.ts'
import { widenToScene } from './survey.ts'

/** Ends the selection together with the comparison, so that the next rating affects only the photograph viewed last. */
export const surveyWorkflow = (store: AppStore) =>
  void observe(store, selectIsSurveyModeOpen, isOpen => (isOpen ? widenToScene() : selectActiveImageOnly('adhoc')))
