import { ImageCount, SceneCount, SceneRank } from '../../panels/statusBar/counts.tsx'
import { HighlightsRefreshing, StackPosition } from '../../panels/statusBar/findings.tsx'
import { StatusBar } from '../../panels/statusBar/StatusBar.tsx'
import { StatusBarPreset } from '../../panels/statusBar/StatusBarPreset.tsx'
import { StatusBarSelection } from '../../panels/statusBar/StatusBarSelection.tsx'

export const ProjectStatusBar = () => (
  <StatusBar
    counts={
      // items that do not fit wrap to a second line, which is hidden
      <div className="flex h-5 flex-wrap items-center gap-x-6 gap-y-5 overflow-hidden *:h-5 *:content-center">
        <StackPosition />
        <HighlightsRefreshing />
        <ImageCount />
        <SceneCount />
        <SceneRank />
      </div>
    }
    selection={<StatusBarSelection />}
    details={<StatusBarPreset />}
  />
)
