// The names of the screens that open over the others; one without a name here has no door. What each is loaded by stands in
// `overlay-screens.ts`, which comes right after the first screen: nobody waits for it before.
import { lazyNamed, loadScreen } from './core/host/lazy-named.ts';
import type { OverlayScreens } from './core/overlays/known-screens.ts';

const NAMES = [
  'giveToClass',
  'liveAnswers',
  'accessRequest',
  'audioProject',
  'bookingDashboard',
  'bookingDatasetPicker',
  'datasets',
  'buildFromData',
  'createIntake',
  'createSnapshot',
  'exportChooser',
  'folderDelivery',
  'aiPanel',
  'aiFolder',
  'pictureDrawing',
  'kitPicker',
  'githubCommit',
  'githubPull',
  'githubRepoPicker',
  'privateShare',
  'copyToWorkspace',
  'phoneCopies',
  'newItem',
  'createWorkspace',
  'folderSync',
  'syncConflicts',
  'reportBug',
  'reportPageError',
  'responses',
  'publish',
  'publishWorkspaceRoot',
  'sendInvitation',
  'settings',
  'share',
  'shareFolder',
  'shareLink',
  'sharePublished',
  'inviteToWorkspace',
  'gallerySettings',
  'mediaGallery',
  'liveData',
  'templates',
  'transfer',
  'videoFromFiles',
  'scopeQuestion',
  'fileNameQuestion',
  'workspaceQuestion',
  'workspaceProfileUrl',
  'wsSettings',
  'workflow',
] as const;

export type OverlayScreenName = (typeof NAMES)[number];

/** Once it is here, each takes one request to open. */
export const loadOverlayList = () => import('./overlay-screens.ts');

export const OVERLAYS: OverlayScreens = Object.fromEntries(
  NAMES.map((name) => {
    const load = async () => {
      // Nothing, when the window is about to load itself anew.
      const list = (await loadOverlayList())?.OVERLAY_SCREENS;
      if (list) await loadScreen(list[name]);
      return list;
    };
    return [name, lazyNamed(load, name)];
  }),
);
