/*
 * Asks for a project's name and then takes one of two paths, depending on whether the creation
 * parameters carry an ingest payload. With one, it starts the copy and shows the button as busy
 * meanwhile. Without one, it goes on with a project whose creation has already started. The name
 * is local state until it is submitted.
 */
import { useState } from 'react'
import { Button } from '../../../ui/buttons/Button.tsx'
import { cn } from '../../../ui/cn.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { copyIntoProject, createProjectWithShootTypePrompt, trackProjectCreation } from '../../create/createProject.ts'
import { CreationTitle, useCreateProjectParams } from './NewProjectPage.tsx'

/** Asks for the name of a project that is already being created, or whose photographs will be copied next. */
export function NewProjectNameForm() {
  const { t } = useTranslation()
  const params = useCreateProjectParams()
  // The suggested name is read on the first render only, so later changes of the parameters don't
  // overwrite what was typed.
  const [name, setName] = useState(params.name ?? '')
  const [isStarting, setStarting] = useState(false)
  // A name of spaces alone counts as empty, which disables the button and dashes the underline.
  const isNamed = !!name.trim()

  async function submit() {
    // Repeats the button's conditions, so that a submission arriving by another way can't start a
    // second copy or pass an empty name.
    if (!isNamed || isStarting) return
    trackProjectCreation('project_creation_named', { trigger: 'menu_click' })
    // Outer spaces are dropped here and not while typing: " Harbour " is submitted as "Harbour".
    const named = { ...params, name: name.trim() }
    const { ingestPayload } = named
    // Nothing is left to copy on this path, so it returns before the busy state is set.
    if (!ingestPayload) return createProjectWithShootTypePrompt({ ...named, startedInAdvance: true })
    setStarting(true)
    // The payload is passed once more by itself because the check above has narrowed its type,
    // which the spread object doesn't reflect.
    await copyIntoProject({ ...named, ingestPayload })
    setStarting(false)
  }
  return (
    <form
      noValidate
      className="flex w-full flex-col items-center"
      onSubmit={event => {
        // Keeps the browser from submitting the form itself, which would reload the page.
        event.preventDefault()
        void submit()
      }}
    >
      <CreationTitle>
        <Message id="newProject.name.title" />
      </CreationTitle>
      <input
        data-testid="add-project-name"
        data-private=""
        type="text"
        dir="auto"
        // biome-ignore lint/a11y/noAutofocus: the page asks for nothing else
        autoFocus
        onFocus={event => event.target.select()}
        value={name}
        onChange={event => setName(event.target.value)}
        placeholder={t('newProject.name.placeholder')}
        aria-label={t('newProject.name.placeholder')}
        className={cn(
          'mt-12 mb-14 w-full max-w-200 border-pukeko border-b-2 bg-transparent pb-3 text-center font-light text-38 outline-none',
          'text-stealthBomber placeholder:text-robotFriend dark:text-arcticFox dark:placeholder:text-tyranus',
          !isNamed && 'border-dashed',
        )}
      />
      <Button type="submit" data-testid="new-project-submit-name" disabled={!isNamed} loading={isStarting}>
        <Message id="newProject.name.button" />
      </Button>
    </form>
  )
}
