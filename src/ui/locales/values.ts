// Written by script/messages.ts from the en-US texts.
import type { ReactNode } from 'react'

/**
 * Excludes null and undefined, unlike Choice, so a caller has to settle on something to show
 * before asking for the text. react-intl puts a number into a plain argument without grouping:
 * 1200 comes out as 1200. Where a locale's separators matter, the caller formats first and passes
 * the string, which this type admits and a field typed number does not.
 */
export type Text = string | number
/** Decides between wordings. */
export type Choice = string | number | boolean | null | undefined
/** Draws the part of a text that a tag encloses. */
export type Tag = (content: ReactNode) => ReactNode

/** What a text needs to be shown. */
export interface MessageValues {
  'auth.authLanding.altAction.backToBrowser': { underline: Tag }
  'auth.login.createAccount': { link: Tag }
  'auth.otherAccount.description': { email: Text }
  'autoRate.modal.assessmentInProgress': { timeRemaining: Choice }
  'autoRate.select.color': { color: Choice }
  'autoRate.select.star': { rating: number }
  'autoRate.toast.success': { count: number }
  'captureTime.modal.changeCaptureTime.changeTimesForImages': { count: number }
  'captureTime.modal.imagesToUpdate.allImagesOnCamera': { model: Text }
  'captureTime.readingModal.waitingNotice': { timeRemaining: Choice }
  'captureTime.toast.failedCount': { count: number }
  'captureTime.toast.updated': { count: number }
  'closeUps.faceMenu.ariaLabel': { name: Text }
  'common.timeRemaining.hoursMinutes': { hours: number; minutes: number }
  'common.timeRemaining.minutes': { minutes: number }
  'crop.batchModal.apply': { count: number }
  'crop.batchModal.aspectRatio': { hint: Tag; ratio: Text }
  'crop.batchModal.crop': { hint: Tag; state: Text }
  'crop.batchModal.level': { hint: Tag; angle: Text }
  'crop.batchModal.scope.selection': { count: Text }
  'crop.batchModal.successToast': { count: number }
  'errors.errorPage.body': { errorCode: Choice }
  'faces.indicator.primarySecondaryDetected': { count: Text }
  'faces.indicator.primarySubjectDetected': { count: number }
  'faces.indicator.tertiarySubjects': { count: number }
  'feedback.reason.recommendOrvelle': { score: Text }
  'filters.advancedFilter.allItem': { filterType: Choice }
  'firstPass.text.firstInScene.viewer.explainer': { decorate: Tag; embolden: Tag; sceneSize: Text }
  'firstPass.text.firstInScene.viewer.tooltip': {
    /**
     * The explainer entry above takes decorate, embolden and sceneSize only; the tooltip lists
     * those three and four more. An object built for the tooltip therefore covers the explainer
     * too, but not the other way round.
     */
    decorate: Tag
    /**
     * A tag arrives as a function. translator spreads the caller's values after messageTags, so a
     * function passed under a name that messageTags also has wins for that one call, and the
     * shared one stays as it was.
     */
    embolden: Tag
    sceneSize: Text
    /**
     * ICU select compares by string form, so true looks for an option named "true", and a value
     * without its own option falls to "other". The option names are not part of this type:
     * renaming one in a text changes the wording without a compile error.
     */
    sceneIsFiltered: Choice
    /**
     * Not optional even while sceneIsFiltered is false, as the interface does not link the two.
     * With 12 images of which 5 pass a filter, sceneSize is 12 and sceneSizeFiltered is 5;
     * unfiltered, some string or number still has to go in, because null does not fit Text.
     */
    sceneSizeFiltered: Text
    /**
     * The value may be undefined, yet the key is not optional. react-intl treats a variable that
     * is absent from the values object as a formatting error, whereas a present key holding
     * undefined just takes the fallback option.
     */
    hasClickedToLearnMore: Choice
    /**
     * Goes together with hasClickedToLearnMore: the five firstPass viewer tooltips list both, and
     * the viewer explainers list neither.
     */
    lightelic: Tag
  }
  'firstPass.text.insufficientDataToRank.viewer.explainer': { firstPassResult: Choice; decorate: Tag }
  'firstPass.text.insufficientDataToRank.viewer.tooltip': {
    /**
     * Has no embolden and no scene numbers, unlike the tooltips for the first, middle and last
     * image. A caller that builds one larger object for these tooltips can still pass it, since
     * react-intl ignores values that a text does not mention.
     */
    decorate: Tag
    /**
     * Any string fits a Choice, so a misspelt result compiles and silently takes the fallback
     * wording. The firstInScene and onlyInScene tooltips have no such value.
     */
    firstPassResult: Choice
    hasClickedToLearnMore: Choice
    lightelic: Tag
  }
  'firstPass.text.lastInScene.infoPanel': { firstPassResult: Choice; betterImagesCount: Choice }
  'firstPass.text.lastInScene.viewer.explainer': { firstPassResult: Choice; decorate: Tag; betterImagesCount: Choice }
  'firstPass.text.lastInScene.viewer.tooltip': {
    /**
     * The same nine values and types as midScene.viewer.tooltip, so one object can feed both.
     * betterImagesCount, which the infoPanel and explainer texts of lastInScene take, is not among
     * them.
     */
    decorate: Tag
    firstPassResult: Choice
    embolden: Tag
    /**
     * Nothing here or in translator checks the rank against sceneSize. A rank of 0, or 13 in a
     * scene of 12, is shown as given, so keeping it within range is up to the caller.
     */
    sceneRank: Text
    sceneSize: Text
    sceneIsFiltered: Choice
    sceneSizeFiltered: Text
    hasClickedToLearnMore: Choice
    lightelic: Tag
  }
  'firstPass.text.midScene.infoPanel': { firstPassResult: Choice; worseImagesCount: Text; betterImagesCount: Text }
  'firstPass.text.midScene.viewer.explainer': {
    firstPassResult: Choice
    decorate: Tag
    /**
     * Both counts are Text here, while betterImagesCount is a Choice in the lastInScene texts.
     * Passing null for "no better images" compiles there and fails here, so code that serves both
     * positions needs a real value such as 0.
     */
    worseImagesCount: Text
    betterImagesCount: Text
  }
  'firstPass.text.midScene.viewer.tooltip': {
    /**
     * An object made for the midScene explainer covers only two of these nine values, decorate and
     * firstPassResult. The explainer describes the position by the counts of worse and better
     * images, the tooltip by sceneRank and sceneSize.
     */
    decorate: Tag
    firstPassResult: Choice
    embolden: Tag
    sceneRank: Text
    sceneSize: Text
    sceneIsFiltered: Choice
    sceneSizeFiltered: Text
    hasClickedToLearnMore: Choice
    lightelic: Tag
  }
  'firstPass.text.onlyInScene.viewer.explainer': { embolden: Tag; decorate: Tag }
  'firstPass.text.onlyInScene.viewer.tooltip': {
    /**
     * These four values also appear with the same types in the firstInScene tooltip, so an object
     * made for that one satisfies this one. No rank or size is listed, so the wording cannot
     * mention them until the en-US text asks for them.
     */
    decorate: Tag
    embolden: Tag
    hasClickedToLearnMore: Choice
    lightelic: Tag
  }
  'firstPassPlus.description.best.unableToAssess': { decorate: Tag }
  'firstPassPlus.description.best.unableToAssess.singleImage': { decorate: Tag }
  'firstPassPlus.explainerText.average.unableToAssess': { decorate: Tag; subline: Tag; description: Text }
  'firstPassPlus.explainerText.best.singleImage': { decorate: Tag; subline: Tag; description: Text }
  'firstPassPlus.explainerText.best.unableToAssess': { decorateAlt: Tag; subline: Tag; description: Text }
  'firstPassPlus.explainerText.best.unableToAssess.singleImage': { decorateAlt: Tag; subline: Tag; description: Text }
  'firstPassPlus.explainerText.explainer.aboveAverage': {
    /**
     * Six explainer entries take exactly these six values: aboveAverage, average, belowAverage,
     * best, shootHighlight and undesirable. A caller can pick the id by outcome and keep one
     * values object. explainer.unableToAssess is the exception, with only decorate, subline and
     * description.
     */
    decorate: Tag
    showRank: Choice
    /**
     * rank and sceneSize stay mandatory whatever showRank holds. When no rank is known, the caller
     * still has to pass something that fits Text and use showRank to steer the wording.
     */
    rank: Text
    sceneSize: Text
    subline: Tag
    /**
     * Takes a string or number, not an element. A text drawn with tags, such as those under
     * firstPassPlus.description that list decorate, gives elements and does not fit this field.
     */
    description: Text
  }
  'firstPassPlus.explainerText.explainer.average': {
    /**
     * Shortening or extending an id can change its values. This entry needs showRank, rank and
     * sceneSize, whereas explainerText.average.unableToAssess takes only decorate, subline and
     * description.
     */
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    /**
     * A plain function that is called while the text is being formatted, not a component. A hook
     * used inside it would count as a hook of whichever component is rendering, so stateful parts
     * belong in an element that the function returns.
     */
    subline: Tag
    description: Text
  }
  'firstPassPlus.explainerText.explainer.belowAverage': {
    /**
     * The dots in an id carry no structure at run time. resolveMessages copies ids as flat keys
     * and gives a meaning only to the last underscore, so average and belowAverage share nothing
     * but the shape of their values.
     */
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
    description: Text
  }
  'firstPassPlus.explainerText.explainer.best': {
    /**
     * Not to be confused with the ids that start with explainerText.best. Of those,
     * best.singleImage takes no rank values, and the two unableToAssess texts take decorateAlt in
     * place of decorate.
     */
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
    description: Text
  }
  'firstPassPlus.explainerText.explainer.shootHighlight': {
    decorate: Tag
    showRank: Choice
    /**
     * rank and sceneSize have the same type, so only the key names tell them apart. Rank 2 in a
     * scene of 9 passed the wrong way round becomes 9 and 2 and still compiles.
     */
    rank: Text
    sceneSize: Text
    subline: Tag
    description: Text
  }
  'firstPassPlus.explainerText.explainer.unableToAssess': { decorate: Tag; subline: Tag; description: Text }
  'firstPassPlus.explainerText.explainer.undesirable': {
    /**
     * The singleImage text of this outcome drops showRank, rank and sceneSize among the
     * explainers, but its tooltip counterpart keeps all three. Code that handles single images has
     * to treat the two groups differently.
     */
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
    description: Text
  }
  'firstPassPlus.explainerText.undesirable.singleImage': { decorate: Tag; subline: Tag; description: Text }
  'firstPassPlus.tooltipText.tooltip.aboveAverage': {
    /**
     * The tooltip set is the explainer set without description. Eight tooltip entries share it,
     * best.singleImage and undesirable.singleImage included; average.unableToAssess and
     * best.unableToAssess are the two that differ.
     */
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
  }
  'firstPassPlus.tooltipText.tooltip.average': {
    /**
     * The ten firstPassPlus tooltip ids are all in RichMessageId, so their results belong in a
     * view that can draw elements and not in a place that takes only a string, such as an HTML
     * title attribute.
     */
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
  }
  'firstPassPlus.tooltipText.tooltip.average.unableToAssess': { decorate: Tag; subline: Tag }
  'firstPassPlus.tooltipText.tooltip.belowAverage': {
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
  }
  'firstPassPlus.tooltipText.tooltip.best': {
    /**
     * Code that derives best.unableToAssess from this id has to add decorateAlt and can leave out
     * the rank values. That tooltip is the only firstPassPlus entry that lists decorateAlt and
     * decorate together.
     */
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
  }
  'firstPassPlus.tooltipText.tooltip.best.singleImage': {
    /**
     * Lists the rank values although explainerText.best.singleImage does not. For a lone image the
     * caller still fills rank and sceneSize, for example with 1 and 1, and lets showRank decide
     * whether the wording uses them.
     */
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
  }
  'firstPassPlus.tooltipText.tooltip.best.unableToAssess': { decorateAlt: Tag; subline: Tag; decorate: Tag }
  'firstPassPlus.tooltipText.tooltip.shootHighlight': {
    /**
     * A further outcome starts in the en-US texts, from which this interface is written. An entry
     * added here alone would have no text behind it, because en-US is the base that
     * resolveMessages lays each language over.
     */
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
  }
  'firstPassPlus.tooltipText.tooltip.undesirable': {
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
  }
  'firstPassPlus.tooltipText.tooltip.undesirable.singleImage': {
    decorate: Tag
    showRank: Choice
    rank: Text
    sceneSize: Text
    subline: Tag
  }
  'images.contextMenu.copyFiles': { count: number }
  'images.contextMenu.deleteFiles': { count: number }
  'images.contextMenu.moveFiles': { count: number }
  'images.contextMenu.tag.rejected': { count: number }
  'images.contextMenu.tag.tagged': { count: number }
  'images.contextMenu.tag.untagged': { count: number }
  'images.delete.failure': { list: Text; count: number }
  'images.delete.success': { list: Text; count: number }
  'images.deleteConfirmation.description.plural': { count: number }
  'images.deleteConfirmation.description.single': { fileName: Text }
  'images.deleteConfirmation.title': { count: number }
  'images.focusScore.description': {
    /**
     * score and total are Text and may arrive formatted, whereas toolbar.filters.focusScore takes
     * its score as a Choice. A null score is therefore accepted by the filter label and refused by
     * this description.
     */
    score: Text
    /**
     * Independent of hasBestFocus as far as the type goes: both may be true at once. Which of them
     * then wins depends on how the text nests its options, so the caller should know which
     * combination it sends.
     */
    hasEqualBestFocus: Choice
    /**
     * A separate name from the decorate tag of many other entries. Passing a decorate function
     * does not fill this one.
     */
    decoratePotential: Tag
    total: Text
    hasBestFocus: Choice
    showFilterHint: Choice
  }
  'infoPanel.assessments.item.rank.value': {
    /**
     * The same four names and types as in the lastInScene and midScene tooltips, but without tags.
     * This id is not in RichMessageId, while the neighbouring result.value, which lists decorate,
     * is.
     */
    sceneRank: Text
    sceneSize: Text
    sceneIsFiltered: Choice
    sceneSizeFiltered: Text
  }
  'infoPanel.assessments.item.result.value': { decorate: Tag; firstPassResult: Choice }
  'ingest.backup.completedWithErrors': { failedCount: number; destinations: Text }
  'ingest.backup.failed': { destinations: Text }
  'ingest.backup.progress': { locations: number; percentComplete: Text }
  'ingest.backup.skippedOverlap': { count: number; destinations: Text }
  'ingest.count.tooltip': { selectedCount: number; totalCount: number }
  'ingest.ingestButton.addToProject': { count: number }
  'ingest.ingestButton.confirmText': { count: number }
  'ingest.insufficientSpace.description': { spaceRequired: Text }
  'ingest.insufficientSpace.intro': { amount: Text }
  'ingest.insufficientSpace.line.insufficient': { name: Text; free: Text; more: Text }
  'ingest.insufficientSpace.line.unavailable': { name: Text }
  'ingest.photos': { count: number }
  'ingest.session.ariaLabel': { date: Text; startTime: Text }
  'ingest.session.duration.hours': { hours: number }
  'ingest.session.duration.hoursMinutes': { hours: number; minutes: number }
  'ingest.session.duration.minutes': { minutes: number }
  'ingest.sessionTime': { date: Text; startTime: Text; endTime: Text; days: number }
  'ingest.sessionsIn': { driveName: Text }
  'ingest.toast.alreadyThere': { count: number; total: number }
  'ingest.toast.originFailed': { name: Text }
  'ingest.toast.unreadable': { count: number; names: Text }
  'ingestProgress.resume.unreadable': { count: number }
  'intl.formattedNumber.bytes': { value: Text; unit: Choice }
  'intl.formattedNumber.currencySmallestUnitDisplay': { value: Text; currency: Choice }
  'loadingState.fileTransfer': { operation: Choice }
  'loadingState.scanningMetadata': { timeRemaining: Choice }
  'miniApc.content.training.description': { timeRemaining: Text }
  'miniApc.timeRemaining': { remaining: Choice }
  'newProject.importError.unsupportedFiletypes': { link: Tag }
  'newProject.progress.status.assetCount': { processed: number; total: number }
  'newProject.source.ingest': { button: Tag }
  'onboarding.advanced.featuresSummary.closeUps.previewAlt': { number: Text }
  'onboarding.culling.navigatePhotos.title': { arrowKeys: Tag }
  'onboarding.culling.navigateScenes.title': { arrowKeys: Tag }
  'onboarding.culling.ratePhotos.colorRatingToast': { color: Choice; keys: Tag }
  'onboarding.culling.ratePhotos.hint': { link: Tag }
  'onboarding.culling.ratePhotos.starRatingToast': { rating: number; keys: Tag }
  'onboarding.culling.ratePhotos.taggedOrRejectedToast': { action: Choice; keys: Tag }
  'onboarding.cullingDemo.metadata.color': { color: Choice }
  'onboarding.cullingDemo.metadata.stars': { rating: Text }
  'onboarding.intro.benefits.title': { hoursSaved: Text }
  'onboarding.intro.dataCollection.body': { link: Tag }
  'onboarding.intro.verticals.title': { user: Choice }
  'onboarding.intro.welcome.title': { user: Choice }
  'onboardingChecklist.progress': { completed: Text; total: Text }
  'onboardingChecklist.task.shipAndEdit': { keys: Text }
  'onboardingChecklist.task.zoomToKeySubject': { keys: Text }
  'people.personNumber': { number: Text }
  'preEdit.applyAll.button': { count: number }
  'preEdit.applyAll.confirm.description': { preset: Text; count: number }
  'preEdit.applyAll.confirmNoPreset.description': { count: number }
  'preEdit.applyAll.tooltip': { preset: Text; count: number }
  'preEdit.applyAll.tooltipApplied': { preset: Text }
  'preEdit.applyAll.tooltipNoPreset': { count: number }
  'preEdit.applySelection.button': { count: number }
  'preEdit.applySelection.tooltip': { preset: Text; count: number }
  'preEdit.applySelection.tooltipApplied': { preset: Text }
  'preEdit.applySelection.tooltipNoPreset': { count: number }
  'preEdit.card.add': { preset: Text }
  'preEdit.card.imageCount': { count: number }
  'preEdit.card.remove': { preset: Text }
  'preferences.demoMode.confirmation.description': { count: number }
  'preferences.demoMode.confirmation.title': { count: number }
  'preferences.firstPassPlus.settings.usingDefaultOnly': { name: Text }
  'preferences.helpImprove.optIn': { link: Tag }
  'preferences.shortcutPreferences.navigation.option': { imageArrows: Text; textPart: Tag; sceneArrows: Text }
  'preferences.shortcutPreferences.unreadableFile': { name: Text }
  'preload.error.startup': { errorCode: Text }
  'profiles.actionsToolbar.delete.tooltip': { selectedCount: number }
  'profiles.corrections.uploaded.toast': { imageCount: Text; styleName: Text }
  'profiles.deleteConfirmationModal.description': { count: number }
  'profiles.deleteConfirmationModal.inUse': { imageCount: number; count: number }
  'profiles.deleteConfirmationModal.title': { count: number; name: Text }
  'profiles.deleteConfirmationModal.toast.failure': { count: number }
  'profiles.deleteConfirmationModal.toast.success': { count: number }
  'profiles.downloadComplete.toast': { profileName: Text }
  'profiles.home.boxContextMenu.delete': { selectedCount: number }
  'profiles.home.boxContextMenu.open': { selectedCount: number }
  'profiles.home.toast.profileCreationFailed': { profiles: Text }
  'profiles.modify.builder.settingsPanel.progress.step2': { count: number }
  'profiles.modify.builder.settingsPanel.progress.step3': { level: Text }
  'profiles.modify.builder.settingsPanel.progress.step4.inProgress': { count: number; tooltipText: Tag; level: Text }
  'profiles.new.automatic.progressStep.analyzing.catalogDescription': {
    driveName: Text
    /**
     * Goes with imageCount, which is a number and can drive plural forms, while this field can
     * hold the formatted figure. For 1200 images a caller passes 1200 there and "1,200" here in
     * en-US, or "1.200" in German. The type does not tie the two, so both should come from one
     * variable.
     */
    imageCountDisplay: Text
    imageCount: number
  }
  'profiles.new.automatic.progressStep.analyzing.missingCatalogs': { link: Tag }
  'profiles.new.automatic.progressStep.processing.description': { timeRemaining: Text }
  'profiles.new.automatic.progressStep.processing.title': { count: number; totalCount: number }
  'profiles.new.automatic.progressStep.training.title': {
    /**
     * These three fields match profiles.new.submitted.training.title in name and type, so one
     * computed time can feed both titles. The hours and minutes have to be given whichever
     * timeframe is chosen.
     */
    timeframe: Choice
    remainingHours: number
    /**
     * Text, although the hours are a number. 95 minutes split into remainingHours 1 and
     * remainingMinutes 35; a formatted "35" is accepted for the minutes, but a formatted hour is
     * not.
     */
    remainingMinutes: Text
  }
  'profiles.new.automatic.progressStep.uploading.description': { timeRemaining: Text }
  'profiles.new.automatic.progressStep.uploading.title': { count: number; totalCount: number }
  'profiles.new.builder.catalogPanel.catalog.selectedOfAvailable': { availableCount: number; selectedCount: number }
  'profiles.new.builder.catalogsPanel.driveHeader.numberCatalogsDetected': { count: number }
  'profiles.new.builder.catalogsPanel.insufficientCatalogsPrompt.listItems': {
    /**
     * Each function gets the wording inside its tag and decides what surrounds it. A button's
     * click handler thus stays with the caller, while its label stays in the translated text.
     */
    li: Tag
    addButton: Tag
    artistButton: Tag
    /**
     * The names are taken from the en-US text alone. If a translation spells a tag differently,
     * the compiler does not notice, so a renamed tag has to change in the other languages and in
     * the callers at the same time.
     */
    orvelleButton: Tag
  }
  'profiles.new.builder.catalogsPanel.insufficientCatalogsPrompt.minImages': { min: Text }
  'profiles.new.builder.catalogsPanel.statusExplainer.disconnected.description': { originalLocation: Text }
  'profiles.new.builder.catalogsPanel.statusExplainer.selectedOfAvailable': {
    /**
     * catalogPanel.catalog.selectedOfAvailable asks for the same two names as numbers. "1,200" is
     * accepted here and refused there, so figures formatted for this text cannot be reused for
     * that one, whereas raw numbers fit both.
     */
    selectedCount: Text
    availableCount: Text
  }
  'profiles.new.builder.catalogsPanel.statusExplainer.totalAvailable': { availableCount: Text }
  'profiles.new.builder.catalogsPanel.statusExplainer.totalUnavailable': { unavailableCount: Text }
  'profiles.new.builder.catalogsPanel.statusExplainer.unavailable': { unavailableCount: Text }
  'profiles.new.builder.catalogsPanel.statusExplainer.unavailableBreakdown': {
    /**
     * One function serves all li parts of the text, as react-intl calls it for each occurrence. No
     * tag for the surrounding list is listed, so the caller should provide that element around the
     * translated result.
     */
    li: Tag
    /**
     * The three counts come without their sum. For 3, 4 and 5 the total of 12 is not among the
     * values; statusExplainer.unavailable is the text that takes an unavailableCount.
     */
    dontMatchFiltersCount: Text
    rawsInaccessibleCount: Text
    uneditedCount: Text
  }
  'profiles.new.builder.catalogsPanel.totalAvailable': { availableCount: Text }
  'profiles.new.builder.catalogsPanel.totalInCatalogs.tooltip': { availableCount: Text; unavailableCount: Text }
  'profiles.new.builder.catalogsPanel.totalUnavailable': { unavailableCount: Text }
  'profiles.new.builder.noCatalogs.select': { u: Tag }
  'profiles.new.builder.selectionPanel.catalogItem.imageCount': {
    /**
     * A number, so that ICU plural rules can work on it: in English 1 selects "one" and 2 selects
     * "other". The locale given to react-intl decides which forms exist, so a translation may need
     * other branches than the en-US text.
     */
    imageCount: number
    /**
     * Together with someFiltersActive this allows four combinations of true and false. The type
     * excludes none of them, so the wording has to read well for each.
     */
    editedAndExported: Choice
    someFiltersActive: Choice
  }
  'profiles.new.builder.selectionPanel.catalogItem.noAvailableImages': { link: Tag }
  'profiles.new.builder.selectionPanel.heading.add': { hasCatalogName: Choice; catalogName: Text }
  'profiles.new.builder.selectionPanel.heading.review': { hasCatalogName: Choice; catalogName: Text }
  'profiles.new.builder.selectionPanel.scanning': { percentComplete: Text }
  'profiles.new.builder.settingsPanel.maxImagesReached': { maxCount: number }
  'profiles.new.builder.settingsPanel.progress.step2.complete': { count: number }
  'profiles.new.builder.settingsPanel.progress.step2.inProgress': { count: number }
  'profiles.new.builder.settingsPanel.progress.step2.masterInProgress': { count: number; tooltipText: Tag }
  'profiles.new.builder.settingsPanel.progress.step2.masterReady': { tooltipText: Tag }
  'profiles.new.builder.settingsPanel.progress.step2.standardInProgress': { count: number; tooltipText: Tag }
  'profiles.new.builder.settingsPanel.progress.step2.standardReady': { tooltipText: Tag }
  'profiles.new.builder.settingsPanel.progress.step2.starterReady': { tooltipText: Tag }
  'profiles.new.builder.settingsPanel.ratings.colorRating.tooltip': { value: Choice }
  'profiles.new.builder.settingsPanel.ratings.flagStatus.tooltip': { value: Choice }
  'profiles.new.builder.settingsPanel.ratings.starRating.tooltip': { value: Choice }
  'profiles.new.builder.settingsPanel.submit.numImagesAdded': { addedCount: number; addMore: Choice }
  'profiles.new.builder.settingsPanel.submit.numImagesAdded.modify': { addedCount: number }
  'profiles.new.builder.settingsPanel.submit.toast': { count: number; isModifying: Choice }
  'profiles.new.builder.trainingComplete.toast': { profileName: Text }
  'profiles.new.couldNotCreateProfile.description': { link: Tag }
  'profiles.new.insufficientImagesFound.description': { numMinImages: number; numImagesDetected: number; link: Tag }
  'profiles.new.missingFolder': { folder: Text; link: Tag }
  'profiles.new.name.default': { count: number }
  'profiles.new.scanningDrives.description': { link: Tag }
  'profiles.new.submitted.downloading.title': { percentComplete: Text }
  'profiles.new.submitted.preprocessing.description': { remaining: Choice }
  'profiles.new.submitted.preprocessing.title': { count: number; totalCount: number }
  'profiles.new.submitted.ready.title': { styleName: Text }
  'profiles.new.submitted.training.title': { timeframe: Choice; remainingHours: number; remainingMinutes: Text }
  'profiles.new.submitted.uploading.description': { remaining: Choice }
  'profiles.new.submitted.uploading.title': { count: number; totalCount: number }
  'profiles.previewHeader.author.artist': { profileName: Text; artistName: Text }
  'profiles.previewSelectedModal.title.artist': { profileName: Text; artistName: Choice }
  'profiles.previewSelectedModal.title.user': { profileName: Text }
  'profiles.profileMeta.typeBadge.personal.tooltip': {
    modelVersion: Text
    /**
     * A Choice, so null can stand for "no update", while createdAt is Text and has to be given. A
     * Date object fits neither field: the caller turns dates into strings first, for instance with
     * the formatDate that useTranslation returns.
     */
    updatedAt: Choice
    createdAt: Text
    /**
     * Zero is an ordinary value here and in correctionCount, not a sign that the figure is absent.
     * English plural rules put 0 under "other" unless the text has its own "=0" branch.
     */
    imageCount: number
    pastLaunch: Choice
    correctionCount: number
  }
  'profiles.useStyleModal.title': { profileName: Text }
  'profilesGrid.emptyPersonalStyles.description': { minImages: number }
  'projects.filesChanged': { count: number; name: Text }
  'projects.folderTakenOver': { name: Text }
  'projects.home.boxContextMenu.archive': { selectedCount: number }
  'projects.home.boxContextMenu.delete': { selectedCount: number }
  'projects.home.boxContextMenu.open': { selectedCount: number }
  'projects.home.deleteConfirmation.description': { count: number }
  'projects.home.deleteConfirmation.title': { count: number }
  'projects.home.sortDirection.createdAt.tooltip': { sortDirection: Choice }
  'projects.home.sortDirection.name.tooltip': { sortDirection: Choice }
  'projects.home.toolbar.deleteCount': { count: Text }
  'projects.incompleteIngest.imagesIngested': { processed: number; total: number }
  'projects.projectBox.imagesCount': { count: number }
  'projects.scan.stopped': { name: Text }
  'prompts.closeupsPanel': { shortcut: Text }
  'prompts.sceneNavigationShortcuts': { previousShortcut: Text; nextShortcut: Text }
  'prompts.tourButtons.stepOfSteps': { step: Text; maxSteps: Text }
  'prompts.traverseZoomedFaces': { previousShortcut: Text; nextShortcut: Text }
  'prompts.tryingToUntag': { shortcut: Text }
  'prompts.zoomToFace': { shortcut: Text }
  'prototypes.banner.text': { link: Tag }
  'prototypes.deprecated.title': { name: Text }
  'prototypes.menu.version': { prototypeName: Text; version: Text }
  'prototypes.splash.description': { link: Tag }
  'quickIngest.promptModal.confirmText': { count: number }
  'quitting.alertModal.fileTransfer.confirmText': { operation: Choice }
  'quitting.alertModal.fileTransfer.description': { operation: Choice }
  'quitting.alertModal.fileTransfer.title': { operation: Choice }
  'renameImages.submitButton': { count: number }
  'renameImages.toast.success': { count: number }
  'scenes.calculatingScenesModal.timeRemaining': { time: Text }
  'scenesView.sceneTooltip': { count: number; rated: number }
  'ship.locateProgram.macOS.buttonLabel': { programName: Text }
  'ship.locateProgram.macOS.message': { programName: Text }
  'ship.locateProgram.windows.buttonLabel': { programName: Text }
  'ship.locateProgram.windows.title': { programName: Text }
  'ship.shipFilters.clause.color': { words: Text }
  'ship.shipFilters.clause.firstPass': { words: Text }
  'ship.shipFilters.clause.firstPassPlus': { words: Text }
  'ship.shipFilters.clause.rating': { words: Text }
  'ship.shipFilters.clause.tagged': { words: Text }
  'ship.shipFilters.summary.matchOfThese': { shipFilterMethod: Text; text: Text }
  'ship.shipManager.dragDropShip.dragDrop.description': { preflightEnabled: Choice; link: Tag }
  'ship.shipManager.shipProgress.importConfirmation.description': { retry: Tag; troubleshooting: Tag }
  'ship.shipManager.shipProgress.lightroomImportWait.description': { retry: Tag; cancel: Tag; troubleshooting: Tag }
  'ship.shipManager.shipProgress.postShip.cancelled.description.applySnapshots': { count: number }
  'ship.shipManager.shipProgress.postShip.failedBecause': { reason: Choice }
  'ship.shipManager.shipProgress.postShip.failure.insufficientDiskSpace.description': {
    /**
     * No tag is listed for this text, yet its id is in RichMessageId. To learn whether a text is
     * drawn as elements, look at that list and not at whether its values include a Tag.
     */
    transferSizeFormatted: Text
    availableSizeFormatted: Text
    /**
     * No arithmetic happens in translator or in the text. Each of the three sizes has to be worked
     * out and given its unit by the caller, as in "12 GB".
     */
    toFreeSizeFormatted: Text
  }
  'ship.shipManager.shipProgress.postShip.finished.title': { isCancelled: Choice; operationCombo: Choice }
  'ship.shipManager.shipProgress.postShip.success.description.besideOnly': { count: number }
  'ship.shipManager.shipProgress.postShip.success.description.copy': {
    /**
     * The success ids name the operations done, and the values add up the same way: copy or move
     * brings destinationFolder and openInFinder, Edit brings styleName, and Ship brings
     * editingProgram, catalogType and catalogName. count is common to all these combinations.
     */
    count: number
    destinationFolder: Text
    /**
     * Text and not a Tag, so a function or an element cannot be passed under this name. If the
     * wording has an "_windows" variant, resolveMessages stores it under this same id, and it
     * receives the same value.
     */
    openInFinder: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.copyEdit': {
    count: number
    destinationFolder: Text
    /**
     * As a Choice the style may be null when there is none to name. catalogName in the Ship texts
     * is Text and has no such way out.
     */
    styleName: Choice
    openInFinder: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.copyEditShip': {
    /**
     * The largest set of the group, shared with moveEditShip. An object holding these seven values
     * satisfies every copy, move, edit and ship combination, since the smaller texts ignore what
     * they do not mention.
     */
    count: number
    destinationFolder: Text
    styleName: Choice
    /**
     * editingProgram and catalogType are typed to select a wording, so they should hold the option
     * names that the texts use. A display name that matches no option ends in the fallback
     * wording.
     */
    editingProgram: Choice
    catalogType: Choice
    catalogName: Text
    openInFinder: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.copyShip': {
    count: number
    destinationFolder: Text
    editingProgram: Choice
    catalogType: Choice
    /**
     * Required whatever editingProgram and catalogType hold, because the interface does not make
     * it depend on them. A caller without a catalog name still has to supply a string or number.
     */
    catalogName: Text
    openInFinder: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.edit': { count: number; styleName: Choice }
  'ship.shipManager.shipProgress.postShip.success.description.editImagesRotated': { count: number }
  'ship.shipManager.shipProgress.postShip.success.description.editShip': {
    /**
     * Takes no destinationFolder and no openInFinder, since this combination neither copies nor
     * moves files. Switching from copyEditShip to this id needs no new values, but the reverse
     * needs those two.
     */
    count: number
    styleName: Choice
    editingProgram: Choice
    catalogType: Choice
    catalogName: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.editShipApplySnapshots': {
    /**
     * The same five values as editShip, so only the id changes when snapshots are applied. The
     * text for a cancelled run, postShip.cancelled.description.applySnapshots, takes count alone.
     */
    count: number
    styleName: Choice
    editingProgram: Choice
    catalogType: Choice
    catalogName: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.failedEdits': {
    /**
     * Gets ready-made figures, such as 3 and 120, apart from the number-typed count of the success
     * texts. Whether that count includes the failed images is settled by the caller, not here.
     */
    failedCount: Text
    totalCount: Text
    /**
     * Of the three failure texts only failedEdits has a link, and only failedEdits is in
     * RichMessageId. failedSideFiles and failedTransfers get by without elements.
     */
    link: Tag
  }
  'ship.shipManager.shipProgress.postShip.success.description.failedSideFiles': { failedCount: Text; totalCount: Text }
  'ship.shipManager.shipProgress.postShip.success.description.failedTransfers': {
    failedCount: Text
    totalCount: Text
    /**
     * The success texts put copy or move into the id, but here the operation is a value, so one
     * text has to cover each operation through its options.
     */
    operation: Choice
  }
  'ship.shipManager.shipProgress.postShip.success.description.move': {
    /**
     * Mirrors copy value for value. The pairs copy and move, copyEdit and moveEdit, copyShip and
     * moveShip, and copyEditShip and moveEditShip have to stay alike for a caller that picks the
     * id by operation and passes one object.
     */
    count: number
    destinationFolder: Text
    openInFinder: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.moveEdit': {
    /**
     * The success combinations all type count as number, so a grouped string such as "1,200" does
     * not compile. The raw count goes in, and the text does any formatting.
     */
    count: number
    destinationFolder: Text
    styleName: Choice
    openInFinder: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.moveEditShip': {
    /**
     * The combinations of copy, move, edit and ship are all in RichMessageId although none of them
     * lists a Tag. besideOnly and editImagesRotated, which take count alone, are not in it.
     */
    count: number
    destinationFolder: Text
    styleName: Choice
    editingProgram: Choice
    catalogType: Choice
    catalogName: Text
    openInFinder: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.moveShip': {
    count: number
    destinationFolder: Text
    editingProgram: Choice
    catalogType: Choice
    catalogName: Text
    openInFinder: Text
  }
  'ship.shipManager.shipProgress.postShip.success.description.ship': {
    /**
     * These four values recur in copyShip, copyEditShip, editShip, editShipApplySnapshots,
     * moveShip and moveEditShip. Renaming one of them in this text alone would stop callers from
     * sharing an object across the group.
     */
    count: number
    editingProgram: Choice
    catalogType: Choice
    catalogName: Text
  }
  'ship.shipManager.shipProgress.progressDescription': { mentionLightroom: Choice; cancel: Tag }
  'ship.shipManager.shipProgress.progressTitle': { step: Choice; progressPercentage: Text }
  'ship.shipManager.shipProgress.steps.name': { step: Choice }
  'ship.shipModal.edit.presetsSelected': { count: number }
  'ship.shipModal.imageSelection.oneOfStack': { count: number }
  'ship.shipModal.programForm.catalogSelectionMethod.option.lastUsed': { lastUsed: Choice; isCurrent: Choice }
  'ship.shipModal.selectImageSelectionMode.options.currentFiltered': { imageCount: Text }
  'ship.shipModal.selectImageSelectionMode.options.currentSelection': { imageCount: Text }
  'ship.shipModal.selectImageSelectionMode.options.project': { imageCount: Text }
  'ship.shipModal.shipFilters.clearFilters.label': { selectedImagesToShipCount: Text; imageCount: Text }
  'ship.shipModal.shipFilters.colorRating.tooltip': { value: Choice }
  'ship.shipModal.shipFilters.firstPass.tooltip': { decorate: Tag; firstPassResult: Choice }
  'ship.shipModal.shipFilters.starRating.tooltip': { value: Choice }
  'ship.shipModal.shipFilters.tag.tooltip': { value: Choice }
  'ship.shipModal.submit.text': { operationCombo: Choice; imageCount: number }
  'ship.shipModal.transferFiles.form.projectOptions.create': { operation: Choice }
  'ship.shipTroubleshooting.alreadyImported': {
    existingImageCount: Text
    selectedImagesToShipCount: Text
    /**
     * Named for its target and not just link. The captureOne entry below shows the use of this: it
     * has two tags that lead to different places, and each needs its own name to get its own
     * function.
     */
    guideLightroomRatingsSyncing: Tag
  }
  'ship.shipTroubleshooting.captureOne': { openSystemPreferences: Tag; guideCaptureOne: Tag }
  'ship.shipTroubleshooting.otherShipUnderWay': { projectName: Text }
  'ship.shipTroubleshooting.scanningInProgress': { timeRemaining: Choice }
  'ship.shipTroubleshooting.taggedRejected': { editingProgramName: Choice; tagsRejects: Tag }
  'shootTypeDetection.prompt.question': { icon: Tag; shootType: Text }
  'shortcuts.shortcut.applyStarRating': { rating: Text }
  'supportPack.toast.here': { link: Tag }
  'systemMenu.file.copyFiles': { imageCount: number }
  'systemMenu.file.deleteFiles': { imageCount: number }
  'systemMenu.file.moveFiles': { imageCount: number }
  'systemMenu.photo.colorRating': { rating: Choice }
  'systemMenu.photo.reject': { imageCount: number }
  'systemMenu.photo.starRating': { rating: Text }
  'systemMenu.photo.tag': { imageCount: number }
  'systemMenu.photo.untag': { imageCount: number }
  'systemMenu.view.closeUpsPanelCrop': { isOpen: Choice }
  'systemMenu.view.closeUpsPanelFaceMode': { isOpen: Choice }
  'systemMenu.view.closeUpsPanelShotInfo': { isOpen: Choice }
  'systemMenu.view.toggleFilmstrip': { isVisible: Choice }
  'systemMenu.view.toggleFilters': { isOpen: Choice }
  'tabBar.profileTab.profileTabTitle': { profileName: Choice }
  'tabBar.project.scanning.tooltip': { percentComplete: Text }
  'toast.autoUpdate.downloading': { version: Text }
  'toast.projects.archivedMany': { count: Text }
  'toast.projects.deleteFailed': { count: number }
  'toast.projects.deletedMany': { count: Text }
  'toolbar.button.sort.captureTime': { isLoading: Choice }
  'toolbar.button.sort.captureTimeReverse': { isLoading: Choice }
  'toolbar.filters.camera': { count: Choice; camera: Text }
  'toolbar.filters.color': { value: Choice }
  'toolbar.filters.color.value.ariaLabel': { color: Choice }
  'toolbar.filters.date': { count: Choice; date: Text }
  'toolbar.filters.firstPass.multipleSelected': { n: Text }
  'toolbar.filters.firstPass.tooltip': { state: Choice; percentComplete: Text; timeRemaining: Choice }
  'toolbar.filters.focusScore': { score: Choice }
  'toolbar.filters.focusScore.menu.score': { score: Text }
  'toolbar.filters.focusScore.multiple': { numScores: Text }
  'toolbar.filters.focusScore.tooltip': { state: Choice; percentComplete: Text; timeRemaining: Choice }
  'toolbar.filters.folder': { count: Choice; folder: Text }
  'toolbar.filters.folder.subfolderCount': { count: number }
  'toolbar.filters.lens': { count: Choice; lens: Text }
  'toolbar.filters.people.buttonLabel': { count: number; name: Text }
  'toolbar.filters.people.empty.subtitle': { rescan: Tag }
  'toolbar.filters.people.keyPeopleInfo.on': { shortcut: Text }
  'toolbar.filters.people.loading.subtitle': { percentComplete: Text }
  'toolbar.filters.people.modelMissing.subtitle': { rescan: Tag }
  'toolbar.filters.people.showPhotosWith': { mode: Text }
  'toolbar.filters.people.tooltip': { state: Choice; percentComplete: Text; timeRemaining: Choice }
  'toolbar.filters.readingCameraModal.timeRemaining': { timeRemaining: Text }
  'toolbar.filters.showingCount': { filteredCount: Text; totalCount: Text }
  'toolbar.filters.showingCountShort': { filteredCount: Text; totalCount: Text }
  'toolbar.filters.starRating': { value: Choice }
  'toolbar.filters.tagged': { tag: Choice }
  'toolbar.filters.tagged.ariaLabel': { tag: Choice }
  'toolbar.filters.toast.colorLabels': { colors: Text }
  'toolbar.filters.toast.filteringToShowWith': { filteredCount: Text; totalCount: Text; filters: Text }
  'toolbar.filters.toast.focusScore.scoreOf': { value: Text }
  'toolbar.filters.toast.focusScore.scoresOf': { scores: Text }
  'toolbar.filters.toast.starRating': { ratings: Text }
  'toolbar.filters.toast.taggedImages': { tags: Text }
  'toolbar.miniApcPill.progress.tooltip': { currentProgress: Text }
  'toolbar.scrollButton.ariaLabel': { direction: Choice }
  'toolbar.sortDirectionButton.tooltip.default': { sortDirection: Choice }
  'update.modal.autoRestart': { timeRemaining: Text }
  'viewer.duplicateMenu.stackAll': { count: Text }
  'viewer.filmstrip.imageCount': { imageDisplayIndex: Text; imageCount: Text }
  'viewer.filmstrip.imageCountDuplicateRange': { startIndex: Text; endIndex: Text; imageCount: Text }
  'viewer.photograph.announcement': {
    name: Text
    /**
     * Nothing here adds one to an index. A caller that counts from zero has to raise the position
     * first, so the first of 120 photographs goes in as 1 with a count of 120.
     */
    position: Text
    count: Text
    /**
     * A number, as in viewer.toast.imageRatedStars. A photograph without stars has to go in as 0,
     * because null is accepted for color and tag but not here.
     */
    rating: number
    color: Choice
    /**
     * A value that selects a wording, not a function of type Tag. toolbar.filters.tagged uses the
     * same name in the same way.
     */
    tag: Choice
  }
  'viewer.sceneThumbnail.rankTooltip': {
    /**
     * Close to infoPanel.assessments.item.rank.value but with other names: rank for sceneRank,
     * filtered for sceneIsFiltered and filteredSize for sceneSizeFiltered. An object made for one
     * text leaves variables of the other absent.
     */
    rank: Text
    sceneSize: Text
    filtered: Choice
    filteredSize: Text
    /**
     * Text, so it is typed as something to show and should already be in the user's language. The
     * sortDirection of toolbar.sortDirectionButton.tooltip.default is a Choice instead and can
     * take a key that the text turns into words.
     */
    sortOrder: Text
  }
  'viewer.scenicTourPrompt.stepFour.text': { nextSceneArrowKey: Text }
  'viewer.scenicTourPrompt.stepOne.text': { sceneArrowKeys: Text }
  'viewer.scenicTourPrompt.stepTwo.text': { imageArrowKeys: Text }
  'viewer.stackModal.body': { count: Text }
  'viewer.statusBar.assessment': { heavier: Tag; rankDisplayIndex: Text; sceneSize: Text }
  'viewer.statusBar.assessment.tooltip': { rankDisplayIndex: Text; sceneSize: Text }
  'viewer.statusBar.duplicateGroup.tooltip': { positionInGroup: Text; groupSize: Text }
  'viewer.statusBar.duplicateGroupPosition': { heavier: Tag; positionInGroup: Text; groupSize: Text }
  'viewer.statusBar.imageCount': { heavier: Tag; imageDisplayIndex: Text; imageCount: Text }
  'viewer.statusBar.imageCount.tooltip': { imageDisplayIndex: Text; imageCount: Text }
  'viewer.statusBar.preset.tooltip': { presetName: Text }
  'viewer.statusBar.sceneCount': { heavier: Tag; sceneDisplayIndex: Text; sceneCount: Text }
  'viewer.statusBar.sceneCount.tooltip': { sceneDisplayIndex: Text; sceneCount: Text }
  'viewer.statusBar.selected': { count: Text }
  'viewer.toast.autoAdvance': { on: Choice }
  'viewer.toast.imageColorRatingCleared': { count: number }
  'viewer.toast.imageInSceneNav': { index: Text; total: Text }
  'viewer.toast.imageRatedColor': { count: number; color: Choice }
  'viewer.toast.imageRatedStars': { count: number; rating: number }
  'viewer.toast.imageRatingCleared': { count: number }
  'viewer.toast.imageRatingDecreased': { count: number }
  'viewer.toast.imageRatingIncreased': { count: number }
  'viewer.toast.imageRejected': { count: number }
  'viewer.toast.imageStarRatingCleared': { count: number }
  'viewer.toast.imageTagged': { count: number }
  'viewer.toast.imageUntagged': { count: number }
  'viewer.toast.sceneNav': { scene: Text; hasTotal: Choice; total: Text }
  'viewer.toast.scenesUnavailable.customPreference': { scenesPlural: Choice; previousKey: Text; nextKey: Text }
  'viewer.toast.scenesUnavailable.leftRightPreference': { scenesPlural: Choice }
  'viewer.toast.scenesUnavailable.upDownPreference': { scenesPlural: Choice }
  'viewer.unsaved.cropRefused': { count: number }
  'viewer.unsaved.notice': { count: number }
  'viewer.unsaved.refused': { count: number }
  'viewer.zoomToFace': { number: Text }
}

/** Texts that are shown as elements. */
export type RichMessageId =
  | 'auth.authLanding.altAction.backToBrowser'
  | 'auth.login.createAccount'
  | 'auth.login.heading'
  | 'captureTime.readingModal.waitingNotice'
  | 'crop.batchModal.aspectRatio'
  | 'crop.batchModal.crop'
  | 'crop.batchModal.level'
  | 'firstPass.text.firstInScene.viewer.explainer'
  | 'firstPass.text.firstInScene.viewer.tooltip'
  | 'firstPass.text.insufficientDataToRank.viewer.explainer'
  | 'firstPass.text.insufficientDataToRank.viewer.tooltip'
  | 'firstPass.text.lastInScene.viewer.explainer'
  | 'firstPass.text.lastInScene.viewer.tooltip'
  | 'firstPass.text.midScene.viewer.explainer'
  | 'firstPass.text.midScene.viewer.tooltip'
  | 'firstPass.text.onlyInScene.viewer.explainer'
  | 'firstPass.text.onlyInScene.viewer.tooltip'
  | 'firstPassPlus.description.best.unableToAssess'
  | 'firstPassPlus.description.best.unableToAssess.singleImage'
  | 'firstPassPlus.explainerText.average.unableToAssess'
  | 'firstPassPlus.explainerText.best.singleImage'
  | 'firstPassPlus.explainerText.best.unableToAssess'
  | 'firstPassPlus.explainerText.best.unableToAssess.singleImage'
  | 'firstPassPlus.explainerText.explainer.aboveAverage'
  | 'firstPassPlus.explainerText.explainer.average'
  | 'firstPassPlus.explainerText.explainer.belowAverage'
  | 'firstPassPlus.explainerText.explainer.best'
  | 'firstPassPlus.explainerText.explainer.shootHighlight'
  | 'firstPassPlus.explainerText.explainer.unableToAssess'
  | 'firstPassPlus.explainerText.explainer.undesirable'
  | 'firstPassPlus.explainerText.undesirable.singleImage'
  | 'firstPassPlus.tooltipText.tooltip.aboveAverage'
  | 'firstPassPlus.tooltipText.tooltip.average'
  | 'firstPassPlus.tooltipText.tooltip.average.unableToAssess'
  | 'firstPassPlus.tooltipText.tooltip.belowAverage'
  | 'firstPassPlus.tooltipText.tooltip.best'
  | 'firstPassPlus.tooltipText.tooltip.best.singleImage'
  | 'firstPassPlus.tooltipText.tooltip.best.unableToAssess'
  | 'firstPassPlus.tooltipText.tooltip.shootHighlight'
  | 'firstPassPlus.tooltipText.tooltip.undesirable'
  | 'firstPassPlus.tooltipText.tooltip.undesirable.singleImage'
  | 'images.focusScore.description'
  | 'infoPanel.assessments.item.result.value'
  | 'mainPanel.finView.description'
  | 'mainPanel.finView.description.withoutLightroomClassic'
  | 'miniApc.content.insufficientImages.description'
  | 'miniApc.content.scanning.description'
  | 'miniApc.content.training.description'
  | 'newProject.importError.unsupportedFiletypes'
  | 'newProject.source.ingest'
  | 'onboarding.advanced.featuresSummary.closeUps.summary'
  | 'onboarding.advanced.featuresSummary.faceAssessments.summary'
  | 'onboarding.advanced.featuresSummary.presets.summary'
  | 'onboarding.advanced.featuresSummary.scenesView.summary'
  | 'onboarding.advanced.featuresSummary.ship.summary'
  | 'onboarding.culling.navigatePhotos.title'
  | 'onboarding.culling.navigateScenes.title'
  | 'onboarding.culling.ratePhotos.colorRatingToast'
  | 'onboarding.culling.ratePhotos.hint'
  | 'onboarding.culling.ratePhotos.starRatingToast'
  | 'onboarding.culling.ratePhotos.taggedOrRejectedToast'
  | 'onboarding.culling.ratePhotos.title'
  | 'onboarding.intro.benefits.headline.0'
  | 'onboarding.intro.benefits.headline.1'
  | 'onboarding.intro.benefits.headline.2'
  | 'onboarding.intro.benefits.title'
  | 'onboarding.intro.dataCollection.body'
  | 'onboarding.intro.verticals.title'
  | 'onboarding.intro.welcome.title'
  | 'preferences.helpImprove.optIn'
  | 'preferences.shortcutPreferences.navigation.option'
  | 'presetTypeSelection.option.bwOnly'
  | 'presetTypeSelection.option.colourOnly'
  | 'profiles.modify.builder.settingsPanel.progress.step4.inProgress'
  | 'profiles.new.automatic.progressStep.analyzing.description'
  | 'profiles.new.automatic.progressStep.analyzing.missingCatalogs'
  | 'profiles.new.builder.catalogsPanel.insufficientCatalogsPrompt.listItems'
  | 'profiles.new.builder.catalogsPanel.statusExplainer.disconnected.description'
  | 'profiles.new.builder.catalogsPanel.statusExplainer.errorCatalogExplainer'
  | 'profiles.new.builder.catalogsPanel.statusExplainer.unavailableBreakdown'
  | 'profiles.new.builder.catalogsPanel.totalInCatalogs.tooltip'
  | 'profiles.new.builder.noCatalogs.select'
  | 'profiles.new.builder.selectionPanel.catalogItem.noAvailableImages'
  | 'profiles.new.builder.settingsPanel.progress.step2.inProgress'
  | 'profiles.new.builder.settingsPanel.progress.step2.masterInProgress'
  | 'profiles.new.builder.settingsPanel.progress.step2.masterReady'
  | 'profiles.new.builder.settingsPanel.progress.step2.standardInProgress'
  | 'profiles.new.builder.settingsPanel.progress.step2.standardReady'
  | 'profiles.new.builder.settingsPanel.progress.step2.starterReady'
  | 'profiles.new.builder.settingsPanel.submit.numImagesAdded'
  | 'profiles.new.builder.settingsPanel.submit.numImagesAdded.modify'
  | 'profiles.new.builder.settingsPanel.submit.toast'
  | 'profiles.new.couldNotCreateProfile.description'
  | 'profiles.new.insufficientImagesFound.description'
  | 'profiles.new.missingFolder'
  | 'profiles.new.scanningDrives.description'
  | 'profiles.new.submitted.preprocessing.description'
  | 'profiles.new.submitted.uploading.description'
  | 'profiles.previewSelectedModal.title.artist'
  | 'profiles.previewSelectedModal.title.user'
  | 'profiles.profileBuilderTour.stepOne'
  | 'projects.experiencedUserEditOptOutVideo.actionScreenText'
  | 'projects.newUserEditOptOutVideo.actionScreenText'
  | 'prototypes.banner.text'
  | 'prototypes.splash.description'
  | 'ship.shipManager.dragDropShip.dragDrop.description'
  | 'ship.shipManager.shipProgress.importConfirmation.description'
  | 'ship.shipManager.shipProgress.importConfirmation.title'
  | 'ship.shipManager.shipProgress.lightroomImportWait.description'
  | 'ship.shipManager.shipProgress.lightroomImportWait.title'
  | 'ship.shipManager.shipProgress.postShip.failure.insufficientDiskSpace.description'
  | 'ship.shipManager.shipProgress.postShip.success.description.copy'
  | 'ship.shipManager.shipProgress.postShip.success.description.copyEdit'
  | 'ship.shipManager.shipProgress.postShip.success.description.copyEditShip'
  | 'ship.shipManager.shipProgress.postShip.success.description.copyShip'
  | 'ship.shipManager.shipProgress.postShip.success.description.edit'
  | 'ship.shipManager.shipProgress.postShip.success.description.editShip'
  | 'ship.shipManager.shipProgress.postShip.success.description.editShipApplySnapshots'
  | 'ship.shipManager.shipProgress.postShip.success.description.failedEdits'
  | 'ship.shipManager.shipProgress.postShip.success.description.move'
  | 'ship.shipManager.shipProgress.postShip.success.description.moveEdit'
  | 'ship.shipManager.shipProgress.postShip.success.description.moveEditShip'
  | 'ship.shipManager.shipProgress.postShip.success.description.moveShip'
  | 'ship.shipManager.shipProgress.postShip.success.description.ship'
  | 'ship.shipManager.shipProgress.progressDescription'
  | 'ship.shipModal.edit.label.tooltip'
  | 'ship.shipModal.shipFilters.firstPass.tooltip'
  | 'ship.shipTroubleshooting.alreadyImported'
  | 'ship.shipTroubleshooting.captureOne'
  | 'ship.shipTroubleshooting.taggedRejected'
  | 'shootTypeDetection.prompt.question'
  | 'supportPack.toast.here'
  | 'toolbar.filters.people.empty.subtitle'
  | 'toolbar.filters.people.modelMissing.subtitle'
  | 'viewer.filmstrip.imageCount'
  | 'viewer.filmstrip.imageCountDuplicateRange'
  | 'viewer.scenicTourPrompt.stepFour.text'
  | 'viewer.scenicTourPrompt.stepOne.text'
  | 'viewer.scenicTourPrompt.stepThree.text'
  | 'viewer.scenicTourPrompt.stepTwo.text'
  | 'viewer.statusBar.assessment'
  | 'viewer.statusBar.duplicateGroupPosition'
  | 'viewer.statusBar.imageCount'
  | 'viewer.statusBar.sceneCount'
