import { ImageContextMenuTrigger } from '../../panels/imageMenu/ImageContextMenuTrigger.tsx'
import { ImageGrid } from '../../panels/lists/views/ImageGrid.tsx'
import { ProjectStatusBar } from './ProjectStatusBar.tsx'

/** The grid with the photographs of the open project. */
export const GridViewPage = () => (
  <main className="flex h-full flex-col">
    <div className="photographs relative min-h-0 grow">
      <ImageContextMenuTrigger className="size-full">
        <ImageGrid />
      </ImageContextMenuTrigger>
    </div>
    <ProjectStatusBar />
  </main>
)
