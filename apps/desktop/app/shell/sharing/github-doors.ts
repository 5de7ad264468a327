// Connects the person's GitHub account, and opens the dialogs that commit a folder there or pull it from there.

import { GITHUB_CALLBACK_KEY, GITHUB_CONNECTED } from '#shared/service/github.ts';
import { isElectron, isLocalContext } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { type NamedOverlay, namedOverlay } from '../../core/overlays/named-overlay.ts';
import { ask } from '../../core/service/ask.ts';
import { errText } from '../../core/service/network-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { saveFirst } from '../open-page/saving/save-first.ts';
import { resolveFolder } from './folder-facts.ts';

export interface GitHubFolder {
  folderId: string;
  folderName: string;
}

export const gitHubCommitState = namedOverlay<GitHubFolder>('githubCommit');
export const gitHubPullState = namedOverlay<GitHubFolder>('githubPull');
/** The folder is where the repository's own folder goes. */
export const gitHubRepoPicker = namedOverlay<{ folderPath: string }>('githubRepoPicker');

/** Only folders at the top of a workspace are tied to a repository. */
export function offersGitHubImport(folderPath: string): boolean {
  // A slash anywhere rules the folder out: `Plans` passes, `Plans/Drafts` doesn't.
  return gitHubRepoPicker.hasScreen() && !isLocalContext() && !folderPath.includes('/');
}

const LOOK_EVERY_MS = 500;

/** True once the account is connected. Never fails, and says nothing itself. */
export async function connectGitHub(): Promise<boolean> {
  try {
    const { url } = await ask('GET /github/auth-url', {});
    if (!url) return false;
    // The await keeps a rejection of the popup's promise inside this try, so that it too becomes
    // false.
    if (!isElectron()) return await connectInPopup(url);
    const answer = await window.veskarune.invoke('auth:oauthLogin', { provider: 'github', authUrl: url });
    return Boolean(answer.connected || answer.githubAccount);
  } catch {
    return false;
  }
}

export function onGitHubCommit(folderPath: string, folderName: string): Promise<void> {
  return openDialog(gitHubCommitState, 'github.commitDialogFailed', folderPath, folderName);
}

export function onGitHubPull(folderPath: string, folderName: string): Promise<void> {
  return openDialog(gitHubPullState, 'github.pullDialogFailed', folderPath, folderName);
}

/**
 * Shared by commit and pull: saves, looks up the service's id for the folder, then opens the
 * dialog. A folder that the service doesn't know and a request that fails give different notices;
 * a missing workspace or a refused save ends it silently.
 */
async function openDialog(
  dialog: NamedOverlay<GitHubFolder>,
  failedKey: string,
  folderPath: string,
  folderName: string,
): Promise<void> {
  const workspace = activeWorkspace.get();
  if (!workspace) return;
  try {
    // What is being typed goes along.
    if (!(await saveFirst(folderPath))) return;
    const folder = await resolveFolder(workspace.id, folderPath);
    // The service's id may be a number, while the dialog's state holds a string.
    if (folder) dialog.open({ folderId: String(folder.id), folderName });
    else showToast(t('github.resolveFolderFailed', { folder: folderName }), { kind: 'error' });
  } catch (error) {
    showToast(t(failedKey, { message: errText(error, '') }), { kind: 'error' });
  }
}

/**
 * Ends in one of three ways: a message from the popup, a change in storage, or the popup being
 * closed. The first one counts, since a promise settles once.
 */
async function connectInPopup(url: string): Promise<boolean> {
  const popup = window.open(url, 'github-oauth', 'width=620,height=720');
  // The browser gives null when it blocks the popup; there would be nothing to wait for.
  if (!popup) return false;
  const listening = new AbortController();
  const { signal } = listening;
  return new Promise((resolve) => {
    const end = (isConnected: boolean): void => {
      // Aborting removes both listeners at once, as they share the signal. `looking` is declared
      // further down, but `end` runs only from later events, when it has its value.
      listening.abort();
      clearInterval(looking);
      resolve(isConnected);
    };
    // A window gets no event when its popup is closed by hand, so this looks twice a second and
    // takes a closed one as not connected.
    const looking = setInterval(() => popup.closed && end(false), LOOK_EVERY_MS);
    const onMessage = ({ origin, data }: MessageEvent): void => {
      // Messages from other origins are passed over, whatever they contain.
      if (origin === location.origin && data?.type === GITHUB_CONNECTED) end(true);
    };
    // Storage events reach the other windows of the same origin, not the one that wrote. So the
    // popup's answer arrives even if it has lost its link to this window.
    const onStorage = ({ key }: StorageEvent): void => {
      if (key !== GITHUB_CALLBACK_KEY) return;
      // Ended before the popup is closed, so that the timer is stopped and can't take the closing
      // for a cancelled login.
      end(true);
      popup.close();
    };
    window.addEventListener('message', onMessage, { signal });
    window.addEventListener('storage', onStorage, { signal });
  });
}
