import type { RootState } from '../core/store.ts'

export const selectIsLightroomInstalled = ({ thirdParty }: RootState): boolean =>
  ['lightroomClassic', 'lightroom'].some(id => thirdParty.installedPhotoApplicationsAndVersions[id]?.version)
