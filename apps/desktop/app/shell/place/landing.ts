// Brings the application to the place that its address names: at the start, and whenever the person moves back or
// forward through the history.

import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { decoded } from '#shared/text/decoded.ts';
import { chatFeature } from '../../chat/chat-feature.ts';
import { rememberThread, threadOnRelaunch } from '../../chat/open-thread.ts';
import { passSpareEntry, pushAddress, readQuery, replaceAddress } from '../../core/address/address-bar.ts';
import {
  type AddressedItem,
  driveUrlForToken,
  FOLDER_HUB_VIEW,
  itemAddress,
  itemOfAddress,
  placeUrlInWorkspace,
  wsDrivePath,
  wsFolderHubPath,
  wsMainPagePath,
  wsUrlToken,
} from '../../core/address/workspace-address.ts';
import { type DriveDest, isDriveDest, resolveWsSurface } from '../../core/address/workspace-view.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { mayLeave } from '../../core/overlays/leave-question.ts';
import { closeLeftOverlays, mayCloseLeftOverlays } from '../../core/overlays/open-overlays.ts';
import { readLeft } from '../../core/phone/left-record.ts';
import { mayBeSignedIn } from '../../core/session/auth-token.ts';
import { session } from '../../core/session/session.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { readIndex } from '../../drive/files/drafts/draft-index.ts';
import { isDriveNav } from '../../drive/places/drive-switches.ts';
import { prefetchFile } from '../../drive/tree/rules/file-prefetch.ts';
import { isPageAhead } from '../../editor/frame/page-ahead.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath, openingPath, stopOpening } from '../open-page/open-file-path.ts';
import { workspaceToStartIn } from '../session/workspace-to-start-in.ts';
import { followAddressedWorkspace } from '../workspaces/switch-workspace.ts';
import { addressedItem } from './addressed-item.ts';
import { isTeammateAddress } from './addressed-teammate.ts';
import { landingPlace } from './landing-place.ts';
import { NOWHERE, type Place, place, setPlace } from './place.ts';

/**
 * At the start, before anything is known of the person: a page that the address names shows its shape at once, and so does the
 * chat where they are going to land in it.
 */
export function showWhatComes(): void {
  if (isTeammateAddress()) {
    setPlace({ teammateOpen: true });
    return;
  }
  const item = itemOfAddress(location.pathname);
  if (!item) {
    const isAtChat = readQuery(location.search).get('view') === 'chat';
    if (isAtChat || (namesNoPlace() && location.search === '' && chatFeature.get().on && mayBeSignedIn()))
      setPlace({ driveDest: 'chat' });
    return;
  }
  const path = `${decoded(item.wsToken)}/${item.below}`;
  openingPath.set(path);
  // It is on its way while the app is drawn. One with a draft waits: its last words may not be in the file yet.
  const isComing = isPageAhead(path) || !mayBeSignedIn() || readIndex().includes(path);
  if (isHtmlName(path) && !isComing) void prefetchFile(path);
}

/** Settles when the place is on screen. Without an active workspace nothing happens. */
export async function showAddressedPlace(): Promise<void> {
  const workspace = activeWorkspace.get();
  if (workspace && pressedEarly) return takeEarlyPress();
  if (isTeammateAddress()) return void (await leavePageFor({ teammateOpen: true }));
  if (!workspace) return;
  if (namesNoPlace() && !landInWorkspace(workspace)) return;
  const { pathname, search } = location;
  const item = itemOfAddress(pathname);
  // A link into a workspace that the person does not belong to names no page of their own.
  const isOwn = workspaceToStartIn([workspace], { namedOnly: true }) !== null;
  if (item) return showItem(`${isOwn ? workspace.slug : decoded(item.wsToken)}/${item.below}`, item);
  if (!isOwn) {
    showToast(t('workspace.notYours'), { kind: 'info' });
    replaceAddress(wsDrivePath(workspace, 'files'));
    return showAddressedPlace();
  }
  const surface = resolveWsSurface(pathname, search);
  const query = new URLSearchParams(search);
  const at = query.get('at');
  if (at && query.get('view') === FOLDER_HUB_VIEW)
    return void (await leavePageFor(hubOf(`${workspace.slug}/${at}`)));
  await leavePageFor({
    mainPageOpen: surface?.hub ?? false,
    createOverlayOpen: surface?.createOverlay ?? false,
    driveDest: surface ? (surface.drive ?? null) : 'files',
    driveFolderPath:
      surface?.drive === 'shared' ? at : surface?.drive === 'files' && at ? `${workspace.slug}/${at}` : null,
  });
}

async function showItem(named: string, { isPreview }: AddressedItem): Promise<void> {
  // The address may differ in its slide or in an overlay only.
  if (openFile.get()?.filePath === named || place.get().viewedFile === named) return;
  const asked = location.pathname;
  const { kind, path } = await addressedItem(named);
  const workspace = activeWorkspace.get();
  if (location.pathname !== asked || !workspace) return;
  if (kind === 'folder') {
    const dest = isInside(path, workspace.slug) ? 'files' : 'shared';
    replaceAddress(wsDrivePath(workspace, dest, path));
    return showAddressedPlace();
  }
  if (path !== named) replaceAddress(itemAddress(workspace, path));
  await handleOpenFilePath(path, { keepAddress: true, explicit: !isPreview, fullscreenPreview: isPreview });
}

/**
 * The workspace in which the person goes to a place. The app shows before the service has said which one that is: null then, and
 * `press` is done again as soon as it is known.
 */
export function workspaceFor(press: () => Promise<void>): WorkspaceSummary | null {
  const workspace = activeWorkspace.get();
  pressedEarly = !workspace && mayBeSignedIn() ? press : null;
  return workspace;
}

/** Shows a destination of the drive; with "files" also the folder to show there. */
export async function showDrive(dest: DriveDest, folderPath: string | null = null): Promise<void> {
  const workspace = workspaceFor(() => showDrive(dest, folderPath));
  if (!workspace) return;
  // A folder of another workspace is among what others share.
  if (dest === 'files' && folderPath && !isInside(folderPath, workspace.slug)) {
    return showDrive('shared', folderPath);
  }
  const folder = folderPath === workspace.slug ? null : folderPath;
  const next = { driveDest: dest, driveFolderPath: folder, selectedFolderPath: folder };
  if (await leavePageFor(next)) pushAddress(wsDrivePath(workspace, dest, folder));
}

/** Shows a folder's own screen. The workspace's root has none: it opens in the drive. */
export async function openFolderHub(folderPath: string): Promise<void> {
  const workspace = activeWorkspace.get();
  if (!workspace || !folderPath.includes('/')) return showDrive('files');
  if (await leavePageFor(hubOf(folderPath))) pushAddress(wsFolderHubPath(workspace, folderPath));
}

/** Follows Back and Forward until the function that it answers is called. */
export function installHistory(): () => void {
  const follow = async () => {
    if (passSpareEntry() || !(await mayCloseLeftOverlays())) return;
    if (!(await mayLeaveFor(location.pathname))) {
      return pushAddress(itemAddress(activeWorkspace.get()!, place.get().viewedFile!));
    }
    closeLeftOverlays();
    await followAddressedWorkspace();
    await showAddressedPlace();
  };
  window.addEventListener('popstate', follow);
  const endWaiting = chatFeature.subscribe(() => namesNoPlace() && showAddressedPlace());
  // The address of an overlay opens the place below it.
  closeLeftOverlays();
  return () => {
    window.removeEventListener('popstate', follow);
    endWaiting();
  };
}

/**
 * What was typed is saved, and the next place comes on screen. The address is the caller's to write. False when the
 * person would rather stay.
 */
export async function leavePageFor(next: Partial<Place>): Promise<boolean> {
  if (!(await mayLeave())) return false;
  // Whoever goes elsewhere meanwhile wants to stay there.
  pressedEarly = null;
  stopOpening();
  await closeOpenFile();
  place.set({ ...NOWHERE, ...next });
  return true;
}

/** False when the person would rather stay with the file that they are changing. */
export async function mayLeaveFor(pathname: string): Promise<boolean> {
  const { viewedFile } = place.get();
  return !viewedFile || isViewedAt(pathname, viewedFile) || mayLeave();
}

function isViewedAt(address: string, filePath: string): boolean {
  const item = itemOfAddress(address);
  return item !== null && filePath.endsWith(`/${item.below}`);
}

function hubOf(path: string): Partial<Place> {
  return { folderHubPath: path, selectedFolderPath: path, selection: { kind: 'folder', path } };
}

let pressedEarly: (() => Promise<void>) | null = null;

async function takeEarlyPress(): Promise<void> {
  const press = pressedEarly;
  pressedEarly = null;
  await press?.();
}

/** It isn't known yet where the person lands. */
export function namesNoPlace(): boolean {
  return /^\/(?:app\/?)?$/.test(location.pathname);
}

/** The address becomes that of a place in the active workspace. False while it isn't known which. */
function landInWorkspace(workspace: WorkspaceSummary): boolean {
  const { search, hash } = location;
  const params = new URLSearchParams(search);
  const token = wsUrlToken(workspace.slug);
  if (params.has('onboarding') || isDriveDest(params.get('view'))) {
    replaceAddress(placeUrlInWorkspace(token, search, hash));
    return true;
  }
  const isGuest = session.get().user?.isGuest === true;
  const landing = landingPlace(chatFeature.get(), { isGuest, driveNav: isDriveNav() });
  if (landing === 'wait') return false;
  if (landing === 'chat' && window.LXNative && isFirstLanding) {
    rememberThread(workspace.id, threadOnRelaunch(readLeft(), workspace.id, Date.now()));
  }
  isFirstLanding = false;
  replaceAddress((landing === 'chat' ? driveUrlForToken(token, 'chat') : wsMainPagePath(workspace)) + hash);
  return true;
}

let isFirstLanding = true;
