// Two things that a link may ask for on arrival, once somebody is signed in: a page of the feed to make one's own, and a
// folder that was shared. Each is done once and leaves the address.
import { leafOf } from '#shared/files/drive-path.ts';
import { addressQuery, queryText, replaceAddress } from '../../core/address/address-bar.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { sameSitePath } from '../../core/sign-in/same-site-path.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { accessibleShares } from '../../drive/model/accessible-folders.ts';
import { placesNow } from '../files/moved-meanwhile.ts';
import { loadedSharedTrees } from '../files/tree/loaded-shares.ts';
import { showDrive } from '../place/landing.ts';
import { switchToWorkspace } from './switch-workspace.ts';

const log = createLogger('arrival');

export interface ArrivalLinks {
  /** An item of the feed. */
  remix: string | null;
  /** A drive path, in the form that links have. */
  folder: string | null;
}

/** For a person who is signed in, guests too. */
export async function followArrivalLinks({ remix, folder }: ArrivalLinks): Promise<void> {
  if (remix) await cloneFeedItem(remix);
  if (folder !== null) await openLinkedFolder(folder);
}

async function cloneFeedItem(id: string): Promise<void> {
  replaceAddress(location.pathname + queryWithout('remix'), {});
  const fail = (text: string) => showToast(text, { kind: 'error', code: 'file_create_failed' });
  try {
    const response = await fetch(`${apiBase()}/feed/${encodeURIComponent(id)}/clone`, {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    });
    const answer = await response.json().catch(() => undefined);
    if (response.ok) {
      if (answer?.editorPath) location.assign(sameSitePath(answer.editorPath));
    } else if (answer === undefined) fail(t('feed.cloneFailed'));
    else fail(typeof answer?.message === 'string' ? answer.message : t('feed.remixFailed'));
  } catch (error) {
    log.warn('[remix] clone failed', error);
    fail(t('feed.remixFailed'));
  }
}

async function openLinkedFolder(asked: string): Promise<void> {
  let path = folderOfLink(asked);
  if (!path) return;
  const { pathname, hash } = location;
  replaceAddress((pathname === '/' ? '/app/' : pathname) + queryWithout('folder') + hash, {});
  try {
    let { success, tree } = await window.veskarune.importFolder(path);
    const now = success ? undefined : (await placesNow([path]))[path];
    if (now) {
      path = now;
      ({ success, tree } = await window.veskarune.importFolder(path));
    }
    if (success && tree) {
      loadedSharedTrees.update((trees) => new Map(trees).set(path, tree));
      await showFolder(path);
      void accessibleShares().refresh({ force: true });
    } else {
      log.warn('[shared-folder-deeplink] folder not accessible');
      showToast(t('sharing.linkedFolderNotAccessible'), { kind: 'info' });
    }
  } catch (error) {
    log.warn('[shared-folder-deeplink] open failed', error);
    const folder = leafOf(path);
    showToast(t('sharing.folderOpenFailed', { folder }), { kind: 'error', code: 'file_open_failed' });
  }
}

/** "/~/Team/Plans/" stands for "Team/Plans". */
export function folderOfLink(asked: string): string {
  return asked.replace(/^\/+|\/+$/g, '').replace(/^~\//, '');
}

/** A folder of one's own workspace shows where it lies, another one among what is shared. */
export async function showFolder(path: string): Promise<void> {
  const workspace = allWorkspaces.get().find(({ slug }) => path === slug || path.startsWith(`${slug}/`));
  if (workspace) {
    await switchToWorkspace(workspace);
    await showDrive('files', path);
  } else {
    await showDrive('shared', path);
  }
}

function queryWithout(name: string): string {
  const params = addressQuery();
  params.delete(name);
  return queryText(params);
}
