/*
 * Draws a filename formula as a row of chips and reports every edit as a new array through the
 * callback, while the caller holds the formula itself. Adding, replacing and removing share one
 * splice helper, and a drag hands its new order straight to the callback. The type of a block
 * decides which chip it gets, and one menu component serves both the gaps and the blocks. Local
 * state covers only which menu is open and the digits being typed into a sequence field.
 */
import { Plus } from 'lucide-react'
import { Reorder } from 'motion/react-m'
import { useState } from 'react'
import type { FilenameFormulaBlock } from '../../../preferences/model/preferences.ts'
import { cn } from '../../../ui/cn.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../../ui/menus/DropdownMenu.tsx'
import type { DropdownItem } from '../../../ui/menus/dropdownItems.tsx'
import { IconLabel } from '../../../ui/menus/MenuParts.tsx'
import { sequenceStart, typedText } from '../../model/formula.ts'
import { FormulaBlockChip, FormulaCharacterChip, FormulaDateChip } from './FormulaChips.tsx'
import { FormulaDeleteIcon } from './FormulaDeleteIcon.tsx'
import { FormulaDotsIcon } from './FormulaDotsIcon.tsx'

interface FormulaEditorProps {
  formula: readonly FilenameFormulaBlock[]
  onChange: (formula: FilenameFormulaBlock[]) => void
}

/** Edits the blocks of a formula. They are added in the gaps, changed with their menus, and moved by dragging. */
export function FilenameFormulaEditor({ formula, onChange }: FormulaEditorProps) {
  // Leaves the given formula untouched, because toSpliced returns a copy. With index 2, deleting 0
  // and passing a block inserts it before the third one, deleting 1 and passing a block replaces
  // the third one, and deleting 1 without a block removes it.
  const change = (index: number, deleted: number, ...blocks: FilenameFormulaBlock[]) =>
    onChange(formula.toSpliced(index, deleted, ...blocks))
  // A new block gets a random key because the same type can occur more than once, so the type
  // could not identify it while blocks move. A new sequence starts with 0001; for other types the
  // spread of false adds no param.
  const gap = (index: number) => (
    <BlockMenu
      onChoose={type =>
        change(index, 0, { key: crypto.randomUUID(), type, ...(type === 'seqFrom' && { param: '0001' }) })
      }
    />
  )
  // Each item contains its block and the gap after it, so both move together in a drag; the gap
  // before the first block stands outside the items. Changing a type or param replaces the block
  // object but keeps its key, so React keeps the same item and a text field does not lose focus
  // while typing.
  return (
    <Reorder.Group
      axis="x"
      values={[...formula]}
      onReorder={onChange}
      className="flex items-center overflow-x-auto py-2"
      data-testid="filename-formula"
    >
      {gap(0)}
      {formula.map((block, index) => (
        <Reorder.Item key={block.key} value={block} className="flex shrink-0 cursor-grab items-center">
          <Block
            block={block}
            onParam={param => change(index, 1, { ...block, param })}
            menu={
              <BlockMenu
                block={block}
                onChoose={type => change(index, 1, { ...block, type })}
                onRemove={() => change(index, 1)}
              />
            }
          />
          {gap(index + 1)}
        </Reorder.Item>
      ))}
    </Reorder.Group>
  )
}

interface BlockProps {
  block: FilenameFormulaBlock
  menu: React.ReactNode
  onParam: (param: string) => void
}

/**
 * Only sequences and custom text read the param and report changes to it. The other types show a
 * fixed label, or the type itself.
 */
function Block({ block, menu, onParam }: BlockProps) {
  const { t } = useTranslation()
  const { type, param } = block
  switch (type) {
    case 'YYYY':
    case 'YY':
    case 'MM':
    case 'DD':
      return <FormulaDateChip dateFormat={type} contextDots={menu} />
    case 'captureTime':
      return <FormulaBlockChip color="bg-ekans" body={t('filenameFormula.block.captureTime')} contextDots={menu} />
    case 'projectName':
      return <FormulaBlockChip color="bg-slowpoke" body={t('filenameFormula.block.projectName')} contextDots={menu} />
    case 'cameraSerial':
      return <FormulaBlockChip color="bg-charizard" body={t('filenameFormula.block.cameraSerial')} contextDots={menu} />
    case 'originalFilename':
      return (
        <FormulaBlockChip color="bg-mewtwo" body={t('filenameFormula.block.originalFilename')} contextDots={menu} />
      )
    case 'seqFrom':
      return (
        <FormulaBlockChip
          color="bg-charizard"
          contextDots={menu}
          body={
            <>
              {t('filenameFormula.block.seqFrom')}
              <SequenceField start={sequenceStart(param)} onChange={onParam} />
            </>
          }
        />
      )
    // The typed text passes through typedText before it reaches the formula, so the field shows
    // what the formula holds, not the raw input.
    case 'arbitraryText':
      return (
        <FormulaBlockChip
          color="bg-pikachu"
          contextDots={menu}
          body={
            <Field
              value={param ?? ''}
              width={96}
              placeholder={String(t('filenameFormula.block.customText.placeholder'))}
              onChange={text => onParam(typedText(text))}
            />
          }
        />
      )
    // The type of a divider is the sign itself, so "-" or "(" is drawn directly. Any other type
    // without a case above is also shown as its own text.
    default:
      return <FormulaCharacterChip block={block} contextDots={menu} />
  }
}

/** Shows the text as typed, but the formula gets at least four digits. */
function SequenceField({ start, onChange }: { start: string; onChange: (start: string) => void }) {
  // Null means that nobody is typing and the field shows the start from the formula. Without this
  // state, typing 5 would at once put 0005 into the field. An empty string is not null, so a
  // cleared field stays empty until it loses focus.
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <Field
      value={typed ?? start}
      width={56}
      onBlur={() => setTyped(null)}
      onChange={text => {
        // Drops everything but digits, so "1a2" becomes "12".
        const digits = text.replace(/\D/g, '')
        setTyped(digits)
        // The formula gets 0005 for "5" and 0000 for an empty field. Longer input such as 12345 is
        // not cut.
        onChange(digits.padStart(4, '0'))
      }}
    />
  )
}

interface FieldProps {
  value: string
  width: number
  placeholder?: string
  onChange: (text: string) => void
  onBlur?: () => void
}
/**
 * The placeholder names the input for screen readers, or its current value if there is no
 * placeholder.
 */
const Field = ({ width, onChange, ...input }: FieldProps) => (
  <input
    {...input}
    style={{ width }}
    aria-label={input.placeholder ?? input.value}
    onChange={event => onChange(event.target.value)}
    onPointerDownCapture={event => event.stopPropagation()} // selects text instead of dragging the block
    className="ml-2 rounded-xs bg-white/20 px-1 font-medium text-white placeholder:text-white/70"
  />
)

/**
 * Each sign is used both as the type of its block and as its entry in the menu. Only the space
 * gets a translated name there, as it would be invisible.
 */
const dividers = ['-', '+', '_', '.', ' ', '(', ')', '[', ']']

interface BlockMenuProps {
  /** The block to change. Without one, the menu is in a gap and adds a block. */
  block?: FilenameFormulaBlock
  onChoose: (type: string) => void
  onRemove?: () => void
}

function BlockMenu({ block, onChoose, onRemove }: BlockMenuProps) {
  const { t } = useTranslation()
  const [open, setOpen] = useState(false)
  // In a gap there is no block to compare with, so no entry is ticked.
  const entry = (type: string, text: React.ReactNode): DropdownItem => ({
    type: 'tick',
    isSelected: block?.type === type,
    onClick: () => onChoose(type),
    content: text,
  })
  const time = entry('captureTime', t('filenameFormula.block.captureTime'))
  const sequence = entry('seqFrom', t('filenameFormula.block.sequentialNumber'))
  // A required block can only switch between capture time and sequence number, and its menu has no
  // entry to remove it. Other blocks and gaps get the full list, and the entry for removal is
  // added only if there is a block.
  const items: DropdownItem[] = block?.required
    ? [time, sequence]
    : [
        time,
        entry('projectName', t('filenameFormula.block.projectName')),
        entry('originalFilename', t('filenameFormula.block.originalFilename')),
        entry('arbitraryText', t('filenameFormula.block.customText')),
        { type: 'section-heading', text: t('filenameFormula.block.captureDate') },
        ...(['DD', 'MM', 'YY', 'YYYY'] as const).map(part =>
          entry(part, t(`filenameFormula.block.dateFormat.${part}`)),
        ),
        { type: 'section-heading', text: t('filenameFormula.block.numbers') },
        sequence,
        entry('cameraSerial', t('filenameFormula.block.cameraSerial')),
        { type: 'section-heading', text: t('filenameFormula.block.dividers') },
        ...dividers.map(sign => entry(sign, sign === ' ' ? t('filenameFormula.block.space') : sign)),
        ...(block
          ? ([
              { type: 'divider' },
              {
                type: 'item',
                testId: 'remove-block',
                onClick: () => onRemove?.(),
                content: <IconLabel icon={<FormulaDeleteIcon />} text={t('filenameFormula.block.removeBlock')} />,
              },
            ] as const)
          : []),
      ]
  // The entries are passed on only while the menu is open, as a formula has a menu in each gap and
  // on each block. The button on a block stays transparent until its chip is hovered, it gets
  // keyboard focus or its menu is expanded; the plus in a gap is always faintly visible.
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      label={String(t(block ? 'filenameFormula.block.changeBlock' : 'filenameFormula.block.addBlock'))}
      items={open ? items : []}
      popupMaxHeight={360}
      icon={block ? <FormulaDotsIcon /> : <Plus size={12} aria-hidden />}
      buttonClassName={cn(
        'flex h-6 items-center rounded-3',
        block && 'opacity-0 focus-visible:opacity-100 group-hover:opacity-100 aria-expanded:opacity-100',
        !block && 'text-shadyLady opacity-40 hover:bg-ballBearing hover:opacity-100 focus-visible:opacity-100',
      )}
    />
  )
}
