/*
 * Lays out icons, illustrations, pictures and thumbnails for inspection by eye. The component
 * takes its content from imported modules, except for the thumbnails: for these a small canvas is
 * painted once when the module loads and wrapped in a fixed list of states. Those constants stand
 * below the component, which works because it reads them during rendering, after the module has
 * finished loading.
 */
import { ingestIntroIllustrations } from '../../ingest/intro/ingestIntro.ts'
import { FormulaDeleteIcon } from '../../ingest/views/formula/FormulaDeleteIcon.tsx'
import {
  FeaturePreviewImage,
  featureSummaries,
  PreviewPills,
} from '../../onboarding/firstStart/FeatureSummaryPreviews.tsx'
import { SearchIcon } from '../../ui/combobox/SearchIcon.tsx'
import { AiIcon } from '../../ui/forms/formParts.tsx'
import { AllAssessmentsIcon } from '../../ui/icons/AllAssessmentsIcon.tsx'
import {
  AnalyzingIllustration,
  ConnectDriveIllustration,
  EmptyCollectionIllustration,
  EmptyFolderIllustration,
  MissingImageIllustration,
} from '../../ui/icons/builderIllustrations.tsx'
import { CheckIcon } from '../../ui/icons/CheckIcon.tsx'
import { ChevronDownIcon, ChevronRightIcon } from '../../ui/icons/chevrons.tsx'
import * as icons from '../../ui/icons/commonIcons.tsx'
import { StyleInProgressIllustration, StyleNotReadyIllustration } from '../../ui/icons/styleIllustrations.tsx'
import { WarningCircleIcon } from '../../ui/icons/WarningCircleIcon.tsx'
import { AspectRatioBox } from '../../ui/pictures/AspectRatioBox.tsx'
import { missingImagePicture } from '../../ui/pictures/missingImagePicture.ts'
import type { StyledPreviewState } from '../../ui/pictures/previewState.ts'
import { ThumbnailStateView } from '../../ui/pictures/ThumbnailStateView.tsx'
import { VideoPlayer } from '../../ui/pictures/VideoPlayer.tsx'
import { Sample, Section } from './Sample.tsx'

export function Pictures() {
  // Each export of commonIcons is rendered as a component without props, so a new icon appears
  // here by itself, and an export that is no component would break the section. The feature
  // previews take the first image of a summary, so every summary needs at least one.
  return (
    <Section title="Icons and pictures">
      <Sample name="Icons">
        {Object.entries(icons).map(([name, Icon]) => (
          <Icon key={name} />
        ))}
        <AllAssessmentsIcon />
        <WarningCircleIcon circleClassName="fill-parasect" markClassName="fill-white" />
        <CheckIcon />
        <ChevronDownIcon />
        <ChevronRightIcon />
        <SearchIcon />
        <AiIcon />
        <FormulaDeleteIcon />
        <FormulaDeleteIcon type="twolines" />
      </Sample>
      <Sample name="Illustrations" className="bg-white p-4">
        <StyleInProgressIllustration />
        <StyleNotReadyIllustration />
        <EmptyCollectionIllustration />
        <MissingImageIllustration />
      </Sample>
      <Sample name="VideoPlayer">
        <div className="h-40 w-64">
          <VideoPlayer videoUrl="data:video/webm," thumbnail={missingImagePicture} />
        </div>
      </Sample>
      <Sample name="On dark grounds" className="bg-tui p-4">
        <EmptyFolderIllustration />
        <EmptyFolderIllustration insufficientImagesVariant />
        <ConnectDriveIllustration />
        <AnalyzingIllustration />
      </Sample>
      <Sample name="Feature previews" className="*:w-80">
        {featureSummaries.map(({ key, images, overlay }) => (
          <div key={key}>
            <FeaturePreviewImage image={images[0]!} alt={key} overlay={overlay && <PreviewPills {...overlay} />} />
          </div>
        ))}
      </Sample>
      <Sample name="Pictures">
        <img src={missingImagePicture} alt="" width={246} />
        <img src={ingestIntroIllustrations.large} alt="" width={320} />
        {ingestIntroIllustrations.points.map(picture => (
          <img key={picture} src={picture} alt="" />
        ))}
        <div className="h-24 w-40 bg-rainbow" />
        <div className="h-24 w-40 bg-rainbow-light" />
        <div className="shimmer h-24 w-40" />
      </Sample>
      <Sample name="Thumbnails">
        {thumbnailStates.map(state => (
          <AspectRatioBox key={JSON.stringify(state)} explicitWidth={132} className="bg-caspar dark:bg-kahu">
            <ThumbnailStateView state={state} />
          </AspectRatioBox>
        ))}
      </Sample>
    </Section>
  )
}

/**
 * One canvas serves both thumbnail states that carry a frame, so no image file has to load for
 * them.
 */
const picture = document.createElement('canvas')
// The size must be set before painting, as setting the width or height of a canvas wipes its
// pixels and resets its fill style.
Object.assign(picture, { width: 90, height: 60 })
const context = picture.getContext('2d')!
context.fillStyle = 'teal'
context.fillRect(0, 0, 90, 60)
// Gold covers the top left quarter, 45 of 90 by 30 of 60, so the marked corner tells a turned
// picture from an upright one.
context.fillStyle = 'gold'
context.fillRect(0, 0, 45, 30)

/**
 * Has the name of the property it fills, so the states below can use the shorthand.
 */
const frameFor = 'picture'
/**
 * The key of a thumbnail is its state as JSON, where a canvas becomes {}. The differing kinds keep
 * the keys apart; two states that differ in nothing but the canvas would collide.
 */
const thumbnailStates: readonly StyledPreviewState[] = [
  { kind: 'loading' },
  { kind: 'unavailable' },
  { kind: 'standin', frame: { image: picture, rotation: 0 }, frameFor, awaiting: 'styled' },
  { kind: 'settled', frame: { image: picture, rotation: 90 }, frameFor },
]
