import { openChangelog, openEditQuickstartGuide, openTessaryQuickstartGuide } from './guides.ts'

const fromMenu = 'system-menu-help'

export const guideCommands = {
  OPEN_TESSARY_QUICKSTART: () => openTessaryQuickstartGuide(fromMenu),
  OPEN_EDIT_QUICKSTART: () => openEditQuickstartGuide(fromMenu),
  OPEN_CHANGELOG: () => openChangelog(fromMenu),
}
