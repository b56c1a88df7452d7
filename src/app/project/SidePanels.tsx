import type { FunctionComponent } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import {
  selectCloseUpsPanelOpen,
  selectCropPanelOpen,
  selectInfoPanelOpen,
  selectPreEditPanelOpen,
} from '../../images/select.ts'
import { CloseUpsPanel } from '../../panels/closeUps/CloseUpsPanel.tsx'
import { CropPanel } from '../../panels/crop/CropPanel.tsx'
import { InfoPanel } from '../../panels/info/InfoPanel.tsx'
import { PreEditPanel } from '../../styles/views/panel/PreEditPanel.tsx'

/** The panels beside the photographs, from left to right. Each one needs a line here, and uses `SidePanelFrame`. */
export const SidePanels = () => (
  <>
    <SidePanel isOpen={selectCloseUpsPanelOpen} view={CloseUpsPanel} />
    <SidePanel isOpen={selectPreEditPanelOpen} view={PreEditPanel} />
    <SidePanel isOpen={selectCropPanelOpen} view={CropPanel} />
    <SidePanel isOpen={selectInfoPanelOpen} view={InfoPanel} />
  </>
)

function SidePanel({ isOpen, view: View }: { isOpen: (state: RootState) => boolean; view: FunctionComponent }) {
  return useSelector(isOpen) && <View />
}
