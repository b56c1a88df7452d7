// Written by script/messages.ts from the en-US texts.
import type { ReactNode } from 'react'

export type Text = string | number
/** Decides between wordings. */
export type Choice = string | number | boolean | null | undefined
/** Draws the part of a text that a tag encloses. */
export type Tag = (content: ReactNode) => ReactNode

/** What a text needs to be shown. */
export interface MessageValues {
  'auth.authLanding.altAction.backToBrowser': { underline: Tag }
  'auth.login.createAccount': { link: Tag }
  'captureTime.modal.imagesToUpdate.allImagesOnCamera': { model: Text }
  'captureTime.toast.failedCount': { count: number }
  'captureTime.toast.updated': { count: number }
  'closeUps.faceMenu.ariaLabel': { name: Text }
  'common.timeRemaining.hoursMinutes': { hours: number; minutes: number }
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
  'fileTransfer.toast.success': { operation: Choice; list: Text; count: number }
  'images.contextMenu.copyFiles': { count: number }
  'images.contextMenu.deleteFiles': { count: number }
  'images.contextMenu.moveFiles': { count: number }
  'images.contextMenu.tag.rejected': { count: number }
  'images.contextMenu.tag.tagged': { count: number }
  'images.contextMenu.tag.untagged': { count: number }
  'images.delete.failure': { list: Text; count: number }
  'images.delete.success': { list: Text; count: number }
  'infoPanel.assessments.item.rank.value': {
    sceneRank: Text
    sceneSize: Text
    sceneIsFiltered: Choice
    sceneSizeFiltered: Text
  }
  'infoPanel.assessments.item.result.value': { decorate: Tag; firstPassResult: Choice }
  'ingest.backup.completedWithErrors': { failedCount: number; destinations: Text }
  'ingest.backup.failed': { destinations: Text }
  'ingest.backup.skippedOverlap': { count: number; destinations: Text }
  'ingest.ingestButton.addToProject': { count: number }
  'ingest.insufficientSpace.description': { spaceRequired: Text }
  'ingest.insufficientSpace.intro': { amount: Text }
  'ingest.insufficientSpace.line.insufficient': { name: Text; free: Text; more: Text }
  'ingest.insufficientSpace.line.unavailable': { name: Text }
  'intl.formattedNumber.bytes': { value: Text; unit: Choice }
  'intl.formattedNumber.currencySmallestUnitDisplay': { value: Text; currency: Choice }
  'loadingState.fileTransfer': { operation: Choice }
  'loadingState.scanningMetadata': { timeRemaining: Choice }
  'miniApc.content.scanning.description': { timeRemaining: Text }
  'newProject.importError.unsupportedFiletypes': { link: Tag }
  'newProject.progress.status.assetCount': { processed: Text; total: Text }
  'newProject.source.ingest': { button: Tag }
  'onboarding.advanced.featuresSummary.closeUps.previewAlt': { number: Text }
  'onboarding.culling.navigatePhotos.title': { arrowKeys: Tag }
  'onboarding.culling.navigateScenes.title': { arrowKeys: Tag }
  'onboarding.culling.ratePhotos.hint': { link: Tag }
  'onboarding.cullingDemo.metadata.stars': { rating: Text }
  'onboarding.intro.dataCollection.body': { link: Tag }
  'onboarding.intro.welcome.title': { user: Choice }
  'onboardingChecklist.progress': { completed: Text; total: Text }
  'people.personNumber': { number: Text }
  'preEdit.applyAll.button': { count: number }
  'preEdit.applySelection.button': { count: number }
  'preferences.firstPassPlus.settings.usingDefaultOnly': { name: Text }
  'preferences.helpImprove.optIn': { link: Tag }
  'profiles.downloadComplete.toast': { profileName: Text }
  'profiles.modify.builder.settingsPanel.progress.step2': { count: number }
  'profiles.modify.builder.settingsPanel.progress.step3': { level: Text }
  'profiles.modify.builder.settingsPanel.progress.step4.inProgress': { count: number; tooltipText: Tag; level: Text }
  'profiles.new.automatic.progressStep.analyzing.catalogDescription': {
    driveName: Text
    imageCountDisplay: Text
    imageCount: number
  }
  'profiles.new.automatic.progressStep.analyzing.missingCatalogs': { link: Tag }
  'profiles.new.builder.catalogsPanel.driveHeader.numberCatalogsDetected': { count: number }
  'profiles.new.builder.catalogsPanel.insufficientCatalogsPrompt.listItems': { addButton: Tag }
  'profiles.new.builder.catalogsPanel.insufficientCatalogsPrompt.minImages': { min: Text }
  'profiles.new.builder.catalogsPanel.statusExplainer.selectedOfAvailable': {
    selectedCount: Text
    availableCount: Text
  }
  'profiles.new.builder.catalogsPanel.statusExplainer.totalAvailable': { availableCount: Text }
  'profiles.new.builder.catalogsPanel.statusExplainer.totalUnavailable': { unavailableCount: Text }
  'profiles.new.builder.catalogsPanel.statusExplainer.unavailable': { unavailableCount: Text }
  'profiles.new.builder.catalogsPanel.totalAvailable': { availableCount: Text }
  'profiles.new.builder.catalogsPanel.totalUnavailable': { unavailableCount: Text }
  'profiles.new.builder.selectionPanel.catalogItem.noAvailableImages': { link: Tag }
  'profiles.new.builder.selectionPanel.scanning': { percentComplete: Text }
  'profiles.new.builder.settingsPanel.maxImagesReached': { maxCount: number }
  'profiles.new.builder.settingsPanel.progress.step2.complete': { count: number }
  'profiles.new.builder.settingsPanel.progress.step2.inProgress': { count: number }
  'profiles.new.builder.settingsPanel.progress.step2.standardInProgress': { count: number; tooltipText: Tag }
  'profiles.new.builder.settingsPanel.progress.step2.starterReady': { tooltipText: Tag }
  'profiles.new.builder.settingsPanel.ratings.colorRating.tooltip': { value: Choice }
  'profiles.new.builder.settingsPanel.ratings.flagStatus.tooltip': { value: Choice }
  'profiles.new.builder.settingsPanel.ratings.starRating.tooltip': { value: Choice }
  'profiles.new.builder.settingsPanel.submit.numImagesAdded': { addedCount: number; addMore: Choice }
  'profiles.new.builder.settingsPanel.submit.numImagesAdded.modify': { addedCount: number }
  'profiles.new.builder.settingsPanel.submit.toast': { count: number; isModifying: Choice }
  'profiles.new.builder.trainingComplete.toast': { profileName: Text }
  'profiles.new.name.default': { count: number }
  'profiles.new.scanningDrives.description': { link: Tag }
  'profiles.new.submitted.ready.title': { styleName: Text }
  'profiles.previewHeader.author.artist': { profileName: Text; artistName: Text }
  'projects.home.deleteConfirmation.description': { count: number }
  'projects.home.deleteConfirmation.title': { count: number }
  'projects.home.sortDirection.createdAt.tooltip': { sortDirection: Choice }
  'projects.home.sortDirection.name.tooltip': { sortDirection: Choice }
  'projects.home.toolbar.deleteCount': { count: Text }
  'projects.incompleteIngest.imagesIngested': { processed: Text; total: Text }
  'prompts.tourButtons.stepOfSteps': { step: Text; maxSteps: Text }
  'prototypes.banner.text': { link: Tag }
  'prototypes.deprecated.title': { name: Text }
  'prototypes.menu.version': { prototypeName: Text; version: Text }
  'prototypes.splash.description': { link: Tag }
  'quitting.alertModal.fileTransfer.confirmText': { operation: Choice }
  'quitting.alertModal.fileTransfer.description': { operation: Choice }
  'quitting.alertModal.fileTransfer.title': { operation: Choice }
  'renameImages.submitButton': { count: number }
  'renameImages.toast.success': { count: number }
  'scenes.calculatingScenesModal.timeRemaining': { time: Text }
  'shootTypeDetection.prompt.question': { icon: Tag; shootType: Text }
  'shortcuts.shortcut.applyStarRating': { rating: Text }
  'tabBar.project.scanning.tooltip': { percentComplete: Text }
  'toast.autoUpdate.downloading': { version: Text }
  'toast.projects.archivedMany': { count: Text }
  'toast.projects.deletedMany': { count: Text }
  'toolbar.button.sort.captureTime': { isLoading: Choice }
  'toolbar.button.sort.captureTimeReverse': { isLoading: Choice }
  'toolbar.filters.firstPass.multipleSelected': { n: Text }
  'toolbar.filters.folder': { count: Choice; folder: Text }
  'toolbar.filters.people.buttonLabel': { count: number; name: Text }
  'toolbar.filters.people.empty.subtitle': { rescan: Tag }
  'toolbar.filters.people.loading.subtitle': { percentComplete: Text }
  'toolbar.filters.people.modelMissing.subtitle': { rescan: Tag }
  'toolbar.filters.people.showPhotosWith': { mode: Text }
  'toolbar.filters.readingCameraModal.timeRemaining': { timeRemaining: Text }
  'toolbar.filters.showingCount': { filteredCount: Text; totalCount: Text }
  'toolbar.filters.showingCountShort': { filteredCount: Text; totalCount: Text }
  'toolbar.filters.toast.colorLabels': { colors: Text }
  'toolbar.filters.toast.filteringToShowWith': { filteredCount: Text; totalCount: Text; filters: Text }
  'toolbar.filters.toast.focusScore.scoreOf': { value: Text }
  'toolbar.filters.toast.focusScore.scoresOf': { scores: Text }
  'toolbar.filters.toast.starRating': { ratings: Text }
  'toolbar.filters.toast.taggedImages': { tags: Text }
  'toolbar.sortDirectionButton.tooltip.default': { sortDirection: Choice }
  'update.modal.autoRestart': { timeRemaining: Text }
  'viewer.duplicateMenu.stackAll': { count: Text }
  'viewer.filmstrip.imageCount': { imageDisplayIndex: Text; imageCount: Text }
  'viewer.filmstrip.imageCountDuplicateRange': { startIndex: Text; endIndex: Text; imageCount: Text }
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
  'viewer.toast.sceneNav': { scene: Text; total: Text }
}

/** Texts that are shown as elements. */
export type RichMessageId =
  | 'auth.authLanding.altAction.backToBrowser'
  | 'auth.login.createAccount'
  | 'auth.login.heading'
  | 'crop.batchModal.aspectRatio'
  | 'crop.batchModal.crop'
  | 'crop.batchModal.level'
  | 'infoPanel.assessments.item.result.value'
  | 'mainPanel.finView.description'
  | 'mainPanel.finView.description.withoutLightroomClassic'
  | 'miniApc.content.scanning.description'
  | 'newProject.importError.unsupportedFiletypes'
  | 'newProject.source.ingest'
  | 'onboarding.culling.navigatePhotos.title'
  | 'onboarding.culling.navigateScenes.title'
  | 'onboarding.culling.ratePhotos.hint'
  | 'onboarding.culling.ratePhotos.title'
  | 'onboarding.intro.benefits.headline.0'
  | 'onboarding.intro.dataCollection.body'
  | 'onboarding.intro.welcome.title'
  | 'preferences.helpImprove.optIn'
  | 'presetTypeSelection.option.bwOnly'
  | 'presetTypeSelection.option.colourOnly'
  | 'profiles.modify.builder.settingsPanel.progress.step4.inProgress'
  | 'profiles.new.automatic.progressStep.analyzing.missingCatalogs'
  | 'profiles.new.builder.catalogsPanel.insufficientCatalogsPrompt.listItems'
  | 'profiles.new.builder.selectionPanel.catalogItem.noAvailableImages'
  | 'profiles.new.builder.settingsPanel.progress.step2.inProgress'
  | 'profiles.new.builder.settingsPanel.progress.step2.standardInProgress'
  | 'profiles.new.builder.settingsPanel.progress.step2.starterReady'
  | 'profiles.new.builder.settingsPanel.submit.toast'
  | 'profiles.new.scanningDrives.description'
  | 'prototypes.banner.text'
  | 'prototypes.splash.description'
  | 'shootTypeDetection.prompt.question'
  | 'toolbar.filters.people.empty.subtitle'
  | 'toolbar.filters.people.modelMissing.subtitle'
  | 'viewer.filmstrip.imageCount'
  | 'viewer.filmstrip.imageCountDuplicateRange'
  | 'viewer.statusBar.assessment'
  | 'viewer.statusBar.duplicateGroupPosition'
  | 'viewer.statusBar.imageCount'
  | 'viewer.statusBar.sceneCount'
