/*
 * Starts a page of its own that shows the control kit without the rest of the app. It builds a
 * small store, a router in memory and a host with a few fixed answers, so that controls find the
 * contexts they expect. The address is read at load and decides the sections and the first theme
 * and language; later choices live in the state of Gallery and flow down through the providers.
 */
import '../../ui/theme.css'
import { configureStore } from '@reduxjs/toolkit'
import { StrictMode, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { MemoryRouter } from 'react-router'
import { ingestIntro } from '../../ingest/intro/state.ts'
import { type Theme, type UiHost, UiHostProvider } from '../../ui/host.tsx'
import { formatShortcutForDisplay } from '../../ui/keys/shortcuts.ts'
import { LocalizationProvider } from '../../ui/locales/LocalizationProvider.tsx'
import { ModalHost } from '../../ui/modal/ModalHost.tsx'
import { conditionalModals, modal } from '../../ui/modal/state.ts'
import { ThemeRoot } from '../../ui/ThemeRoot.tsx'
import { ToastIpcBridge } from '../../ui/toasts/ToastIpcBridge.tsx'
import { Buttons } from './Buttons.tsx'
import { dialogs } from './dialogs.tsx'
import { Forms } from './Forms.tsx'
import { Menus } from './Menus.tsx'
import { Messages } from './Messages.tsx'
import { Pictures } from './Pictures.tsx'
import { Pieces } from './Pieces.tsx'

/** Shows every control in every state. The address can select some: `?theme=dark&locale=de&section=menus`. */
const chosen = new URLSearchParams(location.search)
const all = { buttons: Buttons, menus: Menus, forms: Forms, messages: Messages, pieces: Pieces, pictures: Pictures }
/**
 * A missing section parameter is null, which is in every pair, so all sections are shown. With
 * section=menus just the pair of menus matches, and an unknown name leaves the page without
 * sections.
 */
const sections = Object.entries(all).flatMap(([name, Part]) =>
  [name, null].includes(chosen.get('section')) ? Part : [],
)

const store = configureStore({
  reducer: {
    modals: modal.reducer,
    conditionalModals: conditionalModals.reducer,
    ingestIntro: ingestIntro.reducer,
  },
  middleware: defaults => defaults({ serializableCheck: false }), // dialogs receive functions
})

function Gallery() {
  const [theme, setTheme] = useState((chosen.get('theme') ?? 'light') as Theme)
  const [locale, setLocale] = useState(chosen.get('locale') ?? 'en-US')
  // Made anew at each render, so that useTheme closes over the current theme and a choice in the
  // header reaches the controls.
  const host: Partial<UiHost> = {
    dialogs,
    useTheme: () => theme,
    useShortcut: command => formatShortcutForDisplay(command, undefined, 'macOS'),
  }
  // The modal host and the toast bridge sit inside all the providers, so they can use the store,
  // language and theme too, but outside the scrolling box.
  return (
    <Provider store={store}>
      <LocalizationProvider locale={locale}>
        <MemoryRouter>
          <UiHostProvider host={host}>
            <ThemeRoot>
              <div className="h-screen overflow-y-auto bg-white text-gumboot dark:bg-tui dark:text-arcticFox">
                <header className="flex items-center gap-4 px-12 py-6">
                  <h1 className="mr-auto font-light text-38">Interface kit</h1>
                  <Choice label="Theme" value={theme} options={['light', 'dark']} onChange={setTheme} />
                  <Choice
                    label="Language"
                    value={locale}
                    options={['en-US', 'en-GB', 'de', 'es']}
                    onChange={setLocale}
                  />
                </header>
                <main className="px-12">
                  {sections.map((Part, index) => (
                    // biome-ignore lint/suspicious/noArrayIndexKey: they stay as they are
                    <Part key={index} />
                  ))}
                </main>
              </div>
              <ModalHost />
              <ToastIpcBridge />
            </ThemeRoot>
          </UiHostProvider>
        </MemoryRouter>
      </LocalizationProvider>
    </Provider>
  )
}

/**
 * The value is a plain string, so Value is inferred from the options and the handler.
 */
interface ChoiceProps<Value extends string> {
  label: string
  value: string
  options: Value[]
  onChange: (value: Value) => void
}
/**
 * The cast holds because the select offers nothing but the given options, and an option without a
 * value attribute reports its text.
 */
function Choice<Value extends string>({ label, value, options, onChange }: ChoiceProps<Value>) {
  return (
    <label className="flex items-center gap-2 text-12">
      {label}
      <select value={value} onChange={event => onChange(event.target.value as Value)} className="bg-transparent">
        {options.map(option => (
          <option key={option}>{option}</option>
        ))}
      </select>
    </label>
  )
}

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Gallery />
  </StrictMode>,
)
