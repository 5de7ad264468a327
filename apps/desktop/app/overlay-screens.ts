// The screens that open over the others, by the name under which `openOverlay` opens them. Each is loaded when it is
// first opened.
import { lazyNamed } from './core/host/lazy-named.ts';
import type { OverlayScreens } from './core/overlays/known-screens.ts';
import type { OverlayScreenName } from './overlays.ts';

/**
 * Ties each overlay's name to a component behind a dynamic `import()`, so that listing a screen
 * here doesn't load its module. The `Record` type has the compiler ask for an entry for each
 * `OverlayScreenName`: a new name needs its screen here, and one that is removed has to go here
 * too. The second argument must be the name of an export in that module, and it can differ much
 * from the key: `githubRepoPicker` leads to `GitHubImportScreen`. Several keys may draw on one
 * module, as the three for GitHub do, each with its own export.
 */
export const OVERLAY_SCREENS: Readonly<Record<OverlayScreenName, OverlayScreens[string]>> = {
  giveToClass: lazyNamed(() => import('./shell/sharing/give-to-class-screen.tsx'), 'GiveToClass'),
  liveAnswers: lazyNamed(() => import('./shell/responses/live-answers-screen.tsx'), 'LiveAnswersScreen'),
  accessRequest: lazyNamed(
    () => import('./accounts/gates/decisions/access-request-screen.tsx'),
    'AccessRequestScreen',
  ),
  audioProject: lazyNamed(() => import('./shell/creating/audio-project-screen.tsx'), 'AudioProjectScreen'),
  bookingDashboard: lazyNamed(() => import('./shell/responses/booking-screens.tsx'), 'BookingDashboardScreen'),
  bookingDatasetPicker: lazyNamed(() => import('./shell/responses/booking-screens.tsx'), 'BookingPickerScreen'),
  datasets: lazyNamed(() => import('./shell/responses/datasets-screen.tsx'), 'DatasetsScreen'),
  buildFromData: lazyNamed(
    () => import('./shell/creating/from-data/build-from-data-screen.tsx'),
    'BuildFromDataScreen',
  ),
  createIntake: lazyNamed(() => import('./shell/creating/intake-screen.tsx'), 'IntakeScreen'),
  createSnapshot: lazyNamed(() => import('./shell/files/snapshot-screen.tsx'), 'SnapshotScreen'),
  exportChooser: lazyNamed(() => import('./exports/chooser/chooser-dialog.tsx'), 'ExportChooserScreen'),
  folderDelivery: lazyNamed(() => import('./shell/workspaces/folder-delivery.tsx'), 'FolderDelivery'),
  aiPanel: lazyNamed(() => import('./shell/ai-runs/panel-screen.tsx'), 'AIPanelScreen'),
  aiFolder: lazyNamed(() => import('./shell/creating/panel/ai-folder-panel.tsx'), 'AiFolderPanel'),
  pictureDrawing: lazyNamed(() => import('./shell/open-page/picture-drawing.tsx'), 'PictureDrawingScreen'),
  kitPicker: lazyNamed(() => import('./shell/creating/designs/kit-picker-screen.tsx'), 'KitPickerScreen'),
  githubCommit: lazyNamed(() => import('./shell/sharing/github-screens.tsx'), 'GitHubCommitScreen'),
  githubPull: lazyNamed(() => import('./shell/sharing/github-screens.tsx'), 'GitHubPullScreen'),
  githubRepoPicker: lazyNamed(() => import('./shell/sharing/github-screens.tsx'), 'GitHubImportScreen'),
  privateShare: lazyNamed(() => import('./shell/sharing/private-share-screens.tsx'), 'PrivateShareScreen'),
  copyToWorkspace: lazyNamed(
    () => import('./shell/sharing/private-share-screens.tsx'),
    'CopyToWorkspaceScreen',
  ),
  phoneCopies: lazyNamed(() => import('./private-share/phone/copies-host.tsx'), 'PhoneCopiesHost'),
  newItem: lazyNamed(() => import('./shell/files/new-item/new-item-host.tsx'), 'NewItemHost'),
  createWorkspace: lazyNamed(() => import('./shell/rail/new-workspace-screen.tsx'), 'NewWorkspaceScreen'),
  folderSync: lazyNamed(() => import('./shell/desktop/sync-screens.tsx'), 'FolderSyncScreen'),
  syncConflicts: lazyNamed(() => import('./shell/desktop/sync-screens.tsx'), 'SyncConflictsScreen'),
  reportBug: lazyNamed(() => import('./support/bugs/bug-filer-overlay.tsx'), 'BugFilerOverlay'),
  reportPageError: lazyNamed(() => import('./support/bugs/bug-report-overlay.tsx'), 'PageErrorScreen'),
  responses: lazyNamed(() => import('./shell/responses/responses-screen.tsx'), 'ResponsesScreen'),
  publish: lazyNamed(() => import('./shell/sharing/publish-screen.tsx'), 'PublishScreen'),
  publishWorkspaceRoot: lazyNamed(() => import('./shell/sharing/publish-screen.tsx'), 'RootPublishScreen'),
  sendInvitation: lazyNamed(() => import('./shell/session/invitation-screen.tsx'), 'InvitationScreen'),
  settings: lazyNamed(() => import('./shell/session/settings-screen.tsx'), 'SettingsScreen'),
  share: lazyNamed(() => import('./shell/sharing/share-screens.tsx'), 'ShareFileScreen'),
  shareFolder: lazyNamed(() => import('./shell/sharing/share-screens.tsx'), 'ShareFolderScreen'),
  shareLink: lazyNamed(() => import('./shell/sharing/share-screens.tsx'), 'ShareLinkScreen'),
  sharePublished: lazyNamed(() => import('./shell/sharing/share-screens.tsx'), 'SharePublishedScreen'),
  inviteToWorkspace: lazyNamed(() => import('./shell/workspaces/invite-screen.tsx'), 'InviteScreen'),
  gallerySettings: lazyNamed(() => import('./shell/open-page/block-screens.tsx'), 'GallerySettingsScreen'),
  mediaGallery: lazyNamed(() => import('./shell/open-page/media-gallery-screen.tsx'), 'MediaGalleryScreen'),
  liveData: lazyNamed(() => import('./shell/open-page/block-screens.tsx'), 'LiveDataScreen'),
  templates: lazyNamed(() => import('./shell/creating/templates-screen.tsx'), 'TemplatesScreen'),
  transfer: lazyNamed(() => import('./shell/files/transfer-screen.tsx'), 'TransferScreen'),
  videoFromFiles: lazyNamed(
    () => import('./shell/creating/video-from-files-screen.tsx'),
    'VideoFromFilesScreen',
  ),
  scopeQuestion: lazyNamed(() => import('./shell/creating/scope-question.tsx'), 'ScopeQuestionScreen'),
  fileNameQuestion: lazyNamed(
    () => import('./shell/creating/file-name-question.tsx'),
    'FileNameQuestionScreen',
  ),
  workspaceQuestion: lazyNamed(() => import('./shell/creating/workspace-question.tsx'), 'WorkspaceQuestion'),
  workspaceProfileUrl: lazyNamed(
    () => import('./shell/sharing/workspace-address-screen.tsx'),
    'WorkspaceAddressScreen',
  ),
  wsSettings: lazyNamed(
    () => import('./shell/workspaces/workspace-settings-screen.tsx'),
    'WorkspaceSettingsScreen',
  ),
  workflow: lazyNamed(() => import('./shell/creating/workflow-screen.tsx'), 'WorkflowScreen'),
};
