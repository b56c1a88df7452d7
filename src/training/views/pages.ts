import { lazy } from 'react'

// The pages on the way to a preset. They load when somebody goes there: culling needs none of them.

export const NewProfileNameStep = lazy(async () => ({
  default: (await import('./NewProfileNameStep.tsx')).NewProfileNameStep,
}))
export const StyleBuilderGate = lazy(async () => ({
  default: (await import('./builder/StyleBuilderGate.tsx')).StyleBuilderGate,
}))
export const StyleTrainingPage = lazy(async () => ({
  default: (await import('./progress/StyleTrainingPage.tsx')).StyleTrainingPage,
}))
export const AutomaticProfileBuilderPage = lazy(async () => ({
  default: (await import('./automatic/AutomaticProfileBuilderPage.tsx')).AutomaticProfileBuilderPage,
}))
