import { ImageCount, SceneCount, SceneRank } from '../../panels/statusBar/counts.tsx'
import { HighlightsRefreshing, StackPosition } from '../../panels/statusBar/findings.tsx'
import { StatusBar } from '../../panels/statusBar/StatusBar.tsx'
import { StatusBarPreset } from '../../panels/statusBar/StatusBarPreset.tsx'
import { StatusBarSelection } from '../../panels/statusBar/StatusBarSelection.tsx'

/** What stands under the photographs. */
export const ProjectStatusBar = () => (
  <StatusBar
    counts={
      <div className="flex items-center gap-6">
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
