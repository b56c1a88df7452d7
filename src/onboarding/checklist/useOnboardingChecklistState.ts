/*
 * Gathers the flag, the stored slice and the derived counts into one object for components,
 * together with actions already bound to the store. Changes made through these actions come back
 * through the selectors, so callers need no copy of the state.
 */
import { bindActionCreators } from '@reduxjs/toolkit'
import { useMemo } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { useFeatureFlag } from '../../clients/flags/useFlags.ts'
import type { RootState } from '../../core/store.ts'
import {
  checklistActions,
  selectChecklistCompletedAt,
  selectChecklistEntries,
  selectIsChecklistHeldMinimised,
  selectRemainingTaskCount,
} from './state.ts'

/** Returns the state of the checklist, and functions to change it. */
export function useOnboardingChecklistState() {
  const dispatch = useDispatch()
  const { enabled: isEnabled, isLoading } = useFeatureFlag('onboardingChecklist')
  const { dismissed, hasAutoOpened, videoOpen } = useSelector((state: RootState) => state.onboardingChecklist)
  const remainingCount = useSelector(selectRemainingTaskCount)
  // Binding creates new functions each time. The memo keeps them stable, which matters to effects
  // that list `markAutoOpened` as a dependency.
  const actions = useMemo(() => {
    const bound = bindActionCreators(checklistActions, dispatch)
    return {
      dismiss: bound.checklistDismissed,
      open: bound.checklistOpened,
      markAutoOpened: bound.checklistAutoOpened,
      openVideo: bound.checklistVideoOpened,
      closeVideo: bound.checklistVideoClosed,
    }
  }, [dispatch])
  // An empty list of tasks has nothing remaining and so counts as complete.
  return {
    isLoading,
    isEnabled,
    entryIds: useSelector(selectChecklistEntries),
    completedAt: useSelector(selectChecklistCompletedAt),
    dismissed,
    hasAutoOpened,
    videoOpen,
    remainingCount,
    isComplete: remainingCount === 0,
    isHeldMinimised: useSelector(selectIsChecklistHeldMinimised),
    ...actions,
  }
}
