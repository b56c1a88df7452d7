/*
 * Shows the smaller parts of the kit side by side, from notices and key caps to form parts,
 * popovers and the pieces of the home page. The main component maps fixed lists over the controls
 * and hands several of them empty handlers, so their props stay as drawn. Three samples that react
 * to clicks live in helper components with their own state, so a click there redraws that sample
 * and not the whole section. The lists at module level are shared, and the order of the colours
 * also decides the star ratings.
 */
import { useState } from 'react'
import { PromptText } from '../../guidance/views/PromptText.tsx'
import { ProgressStatusLine } from '../../home/views/ProgressStatusLine.tsx'
import { FormulaBlockChip, FormulaCharacterChip, FormulaDateChip } from '../../ingest/views/formula/FormulaChips.tsx'
import { FormulaInsertPoint } from '../../ingest/views/formula/FormulaInsertPoint.tsx'
import { ProfileBoxCard } from '../../styles/views/home/ProfileBoxCard.tsx'
import { ActiveToolbarUnderline } from '../../ui/buttons/ActiveToolbarUnderline.tsx'
import { Button } from '../../ui/buttons/Button.tsx'
import { HelpArticleButton } from '../../ui/buttons/HelpArticleButton.tsx'
import { IconToggleButton } from '../../ui/buttons/IconToggleButton.tsx'
import { RoundBackButton } from '../../ui/buttons/RoundBackButton.tsx'
import { SortDirectionButton } from '../../ui/buttons/SortDirectionButton.tsx'
import { ToolbarButton } from '../../ui/buttons/ToolbarButton.tsx'
import { Combobox } from '../../ui/combobox/Combobox.tsx'
import { type ComboboxEntry, makeAddItemAction, sectionWithHeading } from '../../ui/combobox/entries.tsx'
import { FormSection, SectionChevronDivider, SelectionSummaryBar, ToggleSwitch } from '../../ui/forms/formParts.tsx'
import { RadioGroup, RadioOption } from '../../ui/forms/RadioGroup.tsx'
import { ProjectsNavIcon, StylesNavIcon } from '../../ui/home/navIcons.tsx'
import { PageToolbar } from '../../ui/home/PageToolbar.tsx'
import { SidebarTabItem } from '../../ui/home/SidebarTabItem.tsx'
import { GridIcon } from '../../ui/icons/commonIcons.tsx'
import { TagStateIcon } from '../../ui/icons/tagStateIcons.tsx'
import { KeyCap } from '../../ui/keys/KeyCap.tsx'
import { ShortcutKeyCaps } from '../../ui/keys/ShortcutKeyCaps.tsx'
import { ShortcutKeys } from '../../ui/keys/ShortcutKeys.tsx'
import { formatShortcutForDisplay } from '../../ui/keys/shortcuts.ts'
import { BetaBadge, SectionLabel } from '../../ui/layout/sections.tsx'
import { ContextMenuItem } from '../../ui/menus/ContextMenu.tsx'
import { Notice } from '../../ui/notices/Notice.tsx'
import { Popover } from '../../ui/popovers/Popover.tsx'
import { GradientProgressBar } from '../../ui/progress/GradientProgressBar.tsx'
import { ProgressBar } from '../../ui/progress/ProgressBar.tsx'
import { SteppedProgressCard } from '../../ui/progress/SteppedProgressCard.tsx'
import { ColorLabelDot } from '../../ui/ratings/ColorLabelDot.tsx'
import { FirstPassAssessmentIcon, FirstPassAssessmentLabel } from '../../ui/ratings/firstPassAssessment.tsx'
import { RatingLozenge } from '../../ui/ratings/RatingLozenge.tsx'
import type { Stars } from '../../ui/ratings/ratingZone.ts'
import { StarIcon } from '../../ui/ratings/StarIcon.tsx'
import { InfoTooltipIcon } from '../../ui/tooltips/InfoTooltipIcon.tsx'
import { RatingLozengeWithColorMenu } from '../../viewer/views/RatingLozengeWithColorMenu.tsx'
import { TagRejectCheckbox } from '../../viewer/views/TagRejectCheckbox.tsx'
import { Sample, Section } from './Sample.tsx'

/**
 * Turns shortcut texts into their displayed form, so shortcuts('Left', 'Right') gives a list of
 * two. The platform is fixed to macOS, so the key caps look the same on whatever system the
 * gallery runs.
 */
const shortcuts = (...texts: string[]) => texts.map(text => formatShortcutForDisplay(text, undefined, 'macOS'))
/**
 * The order counts. With null put in front, the index becomes the rating of a lozenge: null is at
 * 0, which turns into no rating, Red gets 1 and Purple gets 5. A sixth colour would yield 6, and
 * the cast to Stars would keep the type checker quiet. The first letter of a name is also the
 * label of its key cap, R for Red.
 */
const colours = ['Red', 'Yellow', 'Green', 'Blue', 'Purple'] as const
/**
 * Each name is the key, the value of the icon and the visible label at once. Without as const the
 * names would widen to plain strings.
 */
const assessments = ['shootHighlight', 'best', 'aboveAverage', 'average', 'belowAverage', 'undesirable'] as const
const text = 'The card is still being read. Photographs appear as they arrive.'

/**
 * Holds no state itself. The checkbox sample nests two lists, 2 sizes by 2 selections, which makes
 * four pairs of a cross and a tick. The keys false and true occur once per size; that is allowed,
 * because React keeps the keys of separate inner arrays apart. In the colour lists null is a case
 * of its own, and its key becomes the text null, which matches none of the colour names.
 */
export function Pieces() {
  return (
    <Section title="Pieces">
      <Sample name="Notice" className="flex-col items-stretch">
        <Notice level="info" message={text} isDismissible />
        <Notice level="warning" message={text} isDismissible />
        <Notice level="error" message={text} />
        <Notice theme="edit" message={text} />
      </Sample>
      <Sample name="Key caps">
        <KeyCap label="K" isSelected />
        <KeyCap label="K" />
        {colours.map(color => (
          <KeyCap key={color} label={color[0]!} color={color} isSelected />
        ))}
        <ShortcutKeyCaps shortcuts={shortcuts('num1', 'num2', 'num3', 'num4', 'num5')} />
        <ShortcutKeyCaps shortcuts={shortcuts('Down', 'Shift+Down')} />
        <span className="rounded-sm bg-tui p-2 text-14 text-cinderBlock">
          Tap <ShortcutKeys shortcuts={shortcuts('Left', 'Right')} /> to move.
        </span>
      </Sample>
      <Sample name="Ratings">
        <StarIcon size={16} />
        {['rejected', 'tagged', 'untagged'].map(tagState => (
          <span key={tagState} className="flex gap-1">
            <TagStateIcon tagState={tagState} />
            <TagStateIcon tagState={tagState} active />
          </span>
        ))}
        {[...colours, null].map(color => (
          <span key={color} className="flex gap-1">
            <ColorLabelDot color={color} />
            <ColorLabelDot color={color} active />
          </span>
        ))}
        {assessments.map(value => (
          <span key={value} className="flex items-center gap-1 text-12">
            <FirstPassAssessmentIcon value={value} />
            <FirstPassAssessmentLabel assessmentType={value}>{value}</FirstPassAssessmentLabel>
          </span>
        ))}
      </Sample>
      <Sample name="RatingLozenge">
        {[null, ...colours].map((color, at) => (
          <RatingLozenge key={color} color={color} rating={(at || null) as Stars | null} onRatingChange={() => {}} />
        ))}
        <RatingLozenge color={null} rating={3} isUnsaved />
        <RatingLozengeWithColorMenu color="Green" rating={3} large onRatingChange={() => {}} onColorChange={() => {}} />
      </Sample>
      <Sample name="TagRejectCheckbox">
        {(['small', 'large'] as const).map(size =>
          [false, true].map(selected => (
            <span key={String(selected)} className="flex gap-1">
              <TagRejectCheckbox iconStyle="cross" label="Reject" {...{ size, selected }} onChange={() => {}} />
              <TagRejectCheckbox iconStyle="tick" label="Tag" {...{ size, selected }} onChange={() => {}} />
            </span>
          )),
        )}
      </Sample>
      <Sample name="ToolbarButton">
        <ToolbarButton label="Grid" isActive tooltipText="Grid" tooltipShortcut="G">
          <GridIcon />
          <ActiveToolbarUnderline />
        </ToolbarButton>
        <ToolbarButton label="Grid" tooltipText="Grid">
          <GridIcon />
        </ToolbarButton>
        <ToolbarButton label="Grid" disabled>
          <GridIcon />
        </ToolbarButton>
        {(['active', 'inactive', 'disabled'] as const).map(state => (
          <IconToggleButton
            key={state}
            state={state}
            label={12}
            tooltip="Tagged"
            icon={({ active }) => <TagStateIcon tagState="tagged" active={active} />}
          />
        ))}
        <HelpArticleButton url="https://example.com" />
        <HelpArticleButton url="https://example.com" ping />
        <InfoTooltipIcon text="Explains what stands beside it" />
        <BetaBadge />
        <SectionLabel>Section</SectionLabel>
      </Sample>
      <Sample name="Form parts" className="items-start">
        <FormParts />
      </Sample>
      <Sample name="Combobox">
        <div className="w-60">
          <Combobox placeholder="Shoot type" items={entries} onChange={() => {}} />
        </div>
      </Sample>
      <Sample name="Popover" className="gap-44 py-24 pl-24">
        <Popovers />
      </Sample>
      <Sample name="Formula" className="h-7 items-stretch gap-1">
        <FormulaInsertPoint isDragging={false} menu={<ContextMenuItem>Custom text</ContextMenuItem>} />
        <FormulaDateChip dateFormat="YYYY" />
        <FormulaCharacterChip block={{ type: '_' }} />
        <FormulaBlockChip color="bg-slowpoke" body="Project name" />
        <FormulaBlockChip color="bg-ekans" body="Capture time" />
        <FormulaInsertPoint isDragging={false} last menu={<ContextMenuItem>Custom text</ContextMenuItem>} />
      </Sample>
      <Sample name="SteppedProgressCard" className="bg-tui px-4 pt-8 pb-24">
        <SteppedProgressCard
          title="Training your style"
          description="About two hours remain"
          progressPercentage={42}
          currentStepOneBased={2}
          steps={['Processing', 'Uploading', 'Training', 'Downloading']}
        />
      </Sample>
      <Sample name="Home" className="items-start">
        <HomePieces />
      </Sample>
    </Section>
  )
}

/**
 * One boolean drives the switch, the radio group and the summary bar, so they cannot disagree.
 * Choosing Move calls setOn('move' === 'copy'), which is false: the switch goes off and the bar is
 * disabled. Clear has the same effect, after which the bar stays disabled until the switch or Copy
 * turns it on again.
 */
function FormParts() {
  const [isOn, setOn] = useState(true)
  // The third option has no counterpart in the boolean: link would compare as not copy and show up
  // as Move, so it has to stay disabled. The 42 of the bar and the 42 of 100 in the status line
  // are fixed and agree with each other.
  return (
    <div className="w-96">
      <FormSection label="Copy the files">
        <ToggleSwitch id="copy" checked={isOn} onChange={setOn} aria-label="Copy the files" />
      </FormSection>
      <SectionChevronDivider />
      <FormSection label="Copy or move">
        <RadioGroup
          selectedValue={isOn ? 'copy' : 'move'}
          onClick={value => setOn(value === 'copy')}
          aria-label="Copy or move"
          className="flex gap-6"
        >
          <RadioOption value="copy" label="Copy" />
          <RadioOption value="move" label="Move" />
          <RadioOption value="link" label="Neither" disabled />
        </RadioGroup>
      </FormSection>
      <FormSection>
        <ProgressBar value={42} aria-label="Copied" className="mb-2" />
        <ProgressStatusLine
          assetsProcessed={42}
          totalAssetCount={100}
          progressStatusContent="Copying the card"
          onCancelClick={() => {}}
        />
        <SelectionSummaryBar label="120 photographs" clearLabel="Clear" disabled={!isOn} onClear={() => setOn(false)} />
      </FormSection>
    </div>
  )
}

/**
 * A flat list: each section is spread into it, and the action for adding a type comes last as a
 * single entry. As a module constant it keeps its identity when the section is drawn again.
 */
const entries: ComboboxEntry[] = [
  ...sectionWithHeading('Recent', [{ type: 'item', label: 'Wedding' }]),
  ...sectionWithHeading('Popular', [{ type: 'item', label: 'Portrait' }], false),
  makeAddItemAction('Elopement', 'Add', 'large'),
]

/**
 * Returns four siblings in an array, so the parent's gap spaces them directly and each needs a
 * key. Every wrapper is relative, which makes absolutely positioned content inside it take its
 * offsets from that button and not from the page.
 */
function Popovers() {
  // Shared by the four popovers: a click on any button closes or opens them together. They start
  // open, so their placement can be compared at once.
  const [show, setShow] = useState(true)
  // The style is picked from a table by orientation. Plain numbers are pixels: above gives top
  // -20, which is 20 pixels over the top edge of the wrapper, with 50% placing it halfway across.
  return (['above', 'below', 'left', 'right'] as const).map(orientation => (
    <div key={orientation} className="relative">
      <Button compact variant="secondary" onClick={() => setShow(!show)}>
        {orientation}
      </Button>
      <Popover
        show={show}
        orientation={orientation}
        label={orientation}
        style={
          {
            above: { top: -20, left: '50%' },
            below: { bottom: -20, left: '50%' },
            left: { left: -20, top: '50%' },
            right: { right: -20, top: '50%' },
          }[orientation]
        }
      >
        <PromptText className="w-32" snug>
          Points at its button.
        </PromptText>
      </Popover>
    </div>
  ))
}

/**
 * Both pieces of state are local to the sample. A new direction changes the button alone, while
 * the cards keep the order of the array.
 */
function HomePieces() {
  const [selected, setSelected] = useState('a')
  const [direction, setDirection] = useState<'asc' | 'desc'>('desc')
  // Each entry shows a different case: a is complete and has a model, b is submitted by another
  // author, c has failed, and d is complete like a but is drawn with its images not yet loaded.
  // The ids must be unique, since they serve as keys and as the selection.
  const styles = [
    { id: 'a', name: 'Warm evening', author: 'user', status: 'complete', hasModel: true },
    { id: 'b', name: 'Soft light', author: 'Ann', status: 'submitted', hasModel: false },
    { id: 'c', name: 'Crisp', author: 'user', status: 'failed', hasModel: false },
    { id: 'd', name: 'Loading', author: 'user', status: 'complete', hasModel: true },
  ]
  // A card is available when its style has a model, so b and c are passed as unavailable. The
  // click handler ignores its first argument and takes the id from the second; a call with b sets
  // selected to b, and a is drawn unselected.
  return (
    <>
      <div role="tablist" aria-label="Home" className="w-24">
        <SidebarTabItem route="/projects" active label="Projects" icon={ProjectsNavIcon} />
        <SidebarTabItem route="/profiles" label="Styles" icon={StylesNavIcon} />
      </div>
      <div className="grow">
        <PageToolbar
          LHS="120 styles"
          RHS={<SortDirectionButton sortDirection={direction} setSortDirection={setDirection} />}
        />
      </div>
      <div className="w-64">
        <GradientProgressBar progress={60} label="Ingest" />
      </div>
      <div className="relative size-20">
        <RoundBackButton />
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: its items lie in the triggers of their menus */}
      <div role="list" aria-label="Styles" className="flex w-full gap-4 *:w-64">
        {styles.map(style => (
          <ProfileBoxCard
            key={style.id}
            profile={style}
            clickHandler={(_, id) => setSelected(id)}
            isSelected={selected === style.id}
            isAvailable={style.hasModel}
            coverUrls={[]}
            isImagesLoaded={style.id !== 'd'}
            comparison={() => null}
            contextMenu={<ContextMenuItem>Rename</ContextMenuItem>}
            footer={<p className="font-medium text-14">{style.name}</p>}
          />
        ))}
      </div>
    </>
  )
}
