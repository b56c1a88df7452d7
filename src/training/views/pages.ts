import { lazy } from 'react'

// The pages for making a preset load only when they are opened, because culling never needs them.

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
