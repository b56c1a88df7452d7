import { useMemo, useState } from 'react'
import { useDispatch, useSelector, useStore } from 'react-redux'
import { renameFiles } from '../../../clients/engine/files.ts'
import type { AppStore } from '../../../core/store.ts'
import { whileRenaming } from '../../../images/runningRenames.ts'
import { selectAllImages } from '../../../images/select.ts'
import { newPaths } from '../../../ingest/model/formula.ts'
import { useFormulaDialogEvents } from '../../../ingest/useFormulaDialogEvents.ts'
import { FilenameFormulaEditor } from '../../../ingest/views/formula/FilenameFormulaEditor.tsx'
import { FilenameFormulaExamples } from '../../../ingest/views/formula/FilenameFormulaExamples.tsx'
import type { FilenameFormulaBlock } from '../../../preferences/model/preferences.ts'
import { selectFilenameFormula } from '../../../preferences/select.ts'
import { preferencesActions } from '../../../preferences/state.ts'
import { selectActiveProject } from '../../../projects/select.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { LabelledCheckbox } from '../../../ui/forms/Checkbox.tsx'
import { useEnterKey } from '../../../ui/keys/useEnterKey.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { MenuDivider } from '../../../ui/menus/MenuParts.tsx'
import { ModalShell } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { toast } from '../../../ui/toasts/toast.ts'
import { readImages } from '../../../viewer/readImages.ts'
import { Labelled } from '../captureTime/fields.tsx'
import { ImageSetSelect, useImageSets } from '../ImageSetSelect.tsx'

/** Renames photographs by a formula, with all their files: either all of them, or none. */
export function RenameImagesModal({ trigger = 'system_menu' }: { trigger?: string }) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const store = useStore() as AppStore
  const hideModal = useHideModal()
  const project = useSelector(selectActiveProject)
  const usual = useSelector(selectFilenameFormula)
  const [formula, setFormula] = useState<readonly FilenameFormulaBlock[]>(usual)
  const [isDefault, setDefault] = useState(true)
  const [chosen, setChosen] = useState<string | null>(null)
  const [isBusy, setBusy] = useState(false)
  const { options, imagesOf } = useImageSets()
  const images = useMemo(() => imagesOf(chosen), [imagesOf, chosen])

  const confirm = useFormulaDialogEvents({ dialog_type: 'rename', trigger }, formula)

  async function rename() {
    if (!project || !images.length || isBusy) return
    confirm()
    setBusy(true)
    const renamed = new Set(images.map(({ id }) => id))
    const others = [...selectAllImages(store.getState())].filter(({ id }) => !renamed.has(id)).map(({ path }) => path)
    const naming = renameFiles(newPaths(images, formula, project.name, others))
    // also after a failure, because the engine may have finished without answering
    void whileRenaming(naming.then(() => readImages(project.id)))
    const { type } = await naming
    if (type === 'success') {
      if (isDefault) dispatch(preferencesActions.setFilenameFormula([...formula]))
      toast.success({ messageId: 'renameImages.toast.success', values: { count: images.length } })
    } else toast.error({ messageId: 'renameImages.toast.failure' })
    hideModal()
  }
  useEnterKey(() => void rename())
  return (
    <ModalShell
      testId="rename-images"
      title={t('renameImages.title')}
      width={800}
      onClose={hideModal}
      footerStart={
        <LabelledCheckbox
          dataTestId="update-default-formula"
          checked={isDefault}
          handleClick={() => setDefault(!isDefault)}
        >
          {t('renameImages.updateDefaultCheckbox')}
        </LabelledCheckbox>
      }
      actions={
        <Button disabled={isBusy || !images.length} loading={isBusy} onClick={() => void rename()}>
          <Message id="renameImages.submitButton" values={{ count: images.length }} />
        </Button>
      }
    >
      <div className="flex flex-col gap-4">
        <Labelled label={t('renameImages.imagesToRenameLabel')}>
          <ImageSetSelect
            label={String(t('renameImages.imagesToRenameLabel'))}
            placeholder={String(t('renameImages.selectPlaceholder'))}
            value={chosen}
            options={options}
            onChange={setChosen}
          />
        </Labelled>
        <MenuDivider />
        <p>{t('renameImages.instructions')}</p>
        <FilenameFormulaEditor formula={formula} onChange={setFormula} />
        <FilenameFormulaExamples formula={formula} images={images} />
      </div>
    </ModalShell>
  )
}
