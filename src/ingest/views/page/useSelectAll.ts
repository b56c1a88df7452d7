import { onlyMarked } from '../../model/selection.ts'
import { marksChanged } from '../../state.ts'
import { useIngest } from '../../useIngest.tsx'

/** Returns functions that select all photographs of the chosen folders, or none. */
export function useSelectAll() {
  const { dispatch, getState, images } = useIngest()
  return {
    selectAll: () => dispatch(marksChanged(onlyMarked(images.all, getState().marks))),
    unselectAllImages: () => dispatch(marksChanged(onlyMarked([], getState().marks))),
  }
}
