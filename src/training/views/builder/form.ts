/*
 * Keeps the builder's filters and selections in one state value and shares it through a context.
 * The setters update from the latest state, so several changes in a row don't overwrite each
 * other, and each new value is handed to the tab memory under its profile id.
 */
import { createContext, useContext, useEffect, useMemo, useState } from 'react'
import type { CatalogFilters } from '../../model/catalogFilters.ts'
import type { Selections, StyleBuilderFormValues } from '../../model/selections.ts'
import { styleBuilderTabMemory } from './tabMemory.ts'

interface BuilderForm {
  values: StyleBuilderFormValues
  setFilters(change: Partial<CatalogFilters>): void
  setSelections(change: (selections: Selections) => Selections): void
}

const Form = createContext<BuilderForm | null>(null)
export const BuilderFormProvider = Form.Provider
/**
 * Needs a BuilderFormProvider above the caller, as the context is null without one.
 */
export const useBuilderForm = (): BuilderForm => useContext(Form)!

/** Holds the photographer's choices and remembers them with the tab. */
export function useNewBuilderForm(initial: () => StyleBuilderFormValues): BuilderForm {
  const [values, setValues] = useState(initial)
  useEffect(() => styleBuilderTabMemory.remember(values.profileId, { formValues: values }), [values])
  return useMemo(
    () => ({
      values,
      // Merges the change, so filters it doesn't name keep their values.
      setFilters: change => setValues(before => ({ ...before, filters: { ...before.filters, ...change } })),
      setSelections: change => setValues(before => ({ ...before, selections: change(before.selections) })),
    }),
    [values],
  )
}
