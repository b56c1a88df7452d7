import { lazy, Suspense } from 'react'
import { CropMode } from '../../panels/crop/CropMode.tsx'
import { ImageContextMenuTrigger } from '../../panels/imageMenu/ImageContextMenuTrigger.tsx'
import { Filmstrip } from '../../panels/lists/views/Filmstrip.tsx'
import { ScenesFilmstrip } from '../../panels/lists/views/ScenesFilmstrip.tsx'
import { cn } from '../../ui/cn.ts'
import { useMlDebugMode } from '../../viewer/mlDebugMode.tsx'
import { useFilmstripLayout } from '../../viewer/useFilmstripLayout.ts'
import { MainPanel } from '../../viewer/views/MainPanel.tsx'
import { ProjectStatusBar } from './ProjectStatusBar.tsx'

const DebugPanelStack = lazy(() => import('../../panels/debug/DebugPanelStack.tsx'))

/**
 * The large photograph of the open project, with the filmstrip beside it. Both have their space before the photographs
 * are loaded, because the large one is drawn for a fixed size.
 */
export function ProjectImagesView() {
  const { filmstripOnBottom, imagesView } = useFilmstripLayout()
  const isDebugging = useMlDebugMode()
  return (
    <div className={cn('flex h-full', filmstripOnBottom && 'flex-col-reverse')}>
      {filmstripOnBottom && <ProjectStatusBar />}
      <ImageContextMenuTrigger filmstrip className="contents">
        {imagesView === 'scenes' ? <ScenesFilmstrip /> : <Filmstrip />}
      </ImageContextMenuTrigger>
      <main className="flex min-h-0 min-w-0 grow flex-col">
        <div className="photographs relative min-h-0 grow">
          <ImageContextMenuTrigger isOfActive className="size-full">
            <MainPanel />
          </ImageContextMenuTrigger>
          <CropMode />
          {isDebugging && (
            <Suspense>
              <DebugPanelStack />
            </Suspense>
          )}
        </div>
        {!filmstripOnBottom && <ProjectStatusBar />}
      </main>
    </div>
  )
}
