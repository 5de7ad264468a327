// Answers the questions by which the main window and the view of the local workspace find each other. A question from
// anywhere else gets a neutral answer and leaves no trace.
import { join } from 'node:path';
import type { EventChannel, EventChannels } from '#shared/shell/channels.ts';
import type { PrivateSharing } from '#shared/shell/private-share.ts';
import type { EnterAnswer, LocalWorkspaceStatus } from '#shared/shell/shell-capabilities.ts';
import type { AppWindow, DesktopHost, Partition, Sender } from '../../platform/host.ts';
import { openedPageAddress } from '../opened-page.ts';
import { ShareRecords } from '../private-share/records.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { BoundIdentity } from './bound-identity.ts';

export interface ViewChannelsOptions {
  host: DesktopHost;
  store: LocalStore;
  identity: BoundIdentity;
  cloudWindow: () => AppWindow | null;
  /**
   * Without it, leaving the local workspace while there is no main window answers false, and the
   * local window stays as it is.
   */
  openCloudWindow?: (path: string) => Promise<void>;
  localWindow: () => AppWindow | null;
  /** At this address of the app, if one is given. */
  enter: (path?: string) => Promise<EnterAnswer>;
  /** Called after each bind. */
  bound: () => void;
  /** Called for each item that was brought in: a page may be a copy of one that is here. */
  copied: (rel: string) => Promise<void>;
  sharing: () => PrivateSharing;
}

/**
 * Lets through a lowercase language with at most one subtag: 'de' and 'pt-BR' pass, while 'EN',
 * 'en_US' and 'zh-Hant-TW' don't.
 */
const LOCALE = /^[a-z]{2,3}(?:-[A-Za-z0-9]{2,8})?$/;

export function installViewChannels(options: ViewChannelsOptions): void {
  const { host, store, identity, cloudWindow, openCloudWindow, localWindow, enter, bound, copied } = options;
  // The opening of the main window that is under way, if there is one. Exits that come in
  // meanwhile wait for it instead of opening a second window.
  let reopening: Promise<void> | null = null;

  host.handle('local-ws:profile', (from, profile) => {
    const locale = (profile as { locale?: unknown } | null)?.locale;
    if (!isFrom(from, 'cloud', 'local') || typeof locale !== 'string' || !LOCALE.test(locale)) return false;
    // The sender is left out: a choice made in the main window goes to the local one, and the
    // other way round. The answer is true even if that other window doesn't exist.
    tell(from.contents.partition === 'cloud' ? localWindow() : cloudWindow(), 'local-ws:profile', { locale });
    return true;
  });

  host.handle('local-ws:status', (from): LocalWorkspaceStatus => {
    const available = isFrom(from, 'cloud', 'local');
    return {
      available,
      entered: available && Boolean(localWindow()?.isShown()),
      platform: process.platform,
      root: available ? store.root : null,
      hasIdentity: available && identity.current.user !== null,
      readOnly: null,
      sharing: available ? options.sharing() : 'no-service',
    };
  });

  host.handle('local-ws:bind', async (from, sent) => {
    if (!isFrom(from, 'cloud')) return false;
    // The identity is bound before `bound` is called, so whoever is called finds the new one. If
    // binding fails, the question fails too and nobody is called.
    await identity.bind(sent);
    bound();
    return true;
  });

  host.handle('local-ws:enter', async (from, shareId) => {
    if (!isFrom(from, 'cloud')) return { entered: false };
    const copies = new ShareRecords(store);
    // An id that isn't a string, is unknown or can't be looked up becomes null, and the local
    // workspace is then entered without an address instead of failing.
    const place = typeof shareId === 'string' ? await copies.placeOf(shareId).catch(() => null) : null;
    return enter(place === null ? undefined : openedPageAddress(store.root, join(store.root, place)));
  });

  host.handle('local-ws:exit', async (from, workspaceId) => {
    if (!isFrom(from, 'local')) return false;
    if (!cloudWindow() && openCloudWindow) {
      // Its page hears nothing yet: the address names the workspace.
      const chosen = identity.current.cloudWorkspaces.find(({ id }) => id === workspaceId);
      const path = chosen ? `/app/${encodeURIComponent(chosen.slug)}/` : '/app/';
      // A second exit during the opening shares this promise, so its own path isn't used. It is
      // cleared on failure as well, which lets a later exit try again. When the opening fails, the
      // handler ends here, before the local window is hidden.
      await (reopening ??= openCloudWindow(path).finally(() => (reopening = null)));
    }
    const cloud = cloudWindow();
    if (!cloud) return false;
    // Hidden only once a main window is known to exist, so that leaving doesn't end with no window
    // at all.
    localWindow()?.hide();
    cloud.show();
    const kept = typeof workspaceId === 'string' && workspaceId.length < 120 ? workspaceId : null;
    tell(cloud, 'local-ws:exited', kept);
    console.info('[local-ws] exited');
    return true;
  });

  host.handle('local-ws:import', async (from, folderKey) => {
    const over = localWindow() ?? cloudWindow();
    if (!over || !isFrom(from, 'local')) return { imported: [] };
    const folder = folderOf(store, folderKey);
    if (folder === null) return { imported: [] };
    // Taken before the dialog but called only inside `whole`: the import goes where this function
    // points then, not where the folder was when the question came.
    const folderNow = store.following(folder);
    const picked = await host.pickPaths(over, {
      title: 'Add files and folders',
      choose: 'either',
      several: true,
    });
    if (picked.length === 0) return { imported: [] };
    await store.ensureRoot();
    const imported = await store.whole(async () => {
      const brought = await store.importFrom(picked, folderNow());
      // One after another and still inside `whole`. If one of these calls fails, the page gets an
      // error instead of the list.
      for (const rel of brought) await copied(rel);
      return brought;
    });
    console.info('[local-ws] imported', imported.length, 'item(s)');
    return { imported: imported.map((rel) => store.keyOf(rel)) };
  });
}

/** Whatever keeps a window from hearing it is no one's trouble. */
export function tell<C extends EventChannel>(
  window: AppWindow | null,
  channel: C,
  ...args: Parameters<EventChannels[C]>
): void {
  try {
    if (window?.contents.isAlive()) window.contents.send(channel, ...args);
  } catch {
    // It closed in between.
  }
}

/**
 * The right partition isn't enough: a frame inside the page is refused too.
 */
function isFrom({ topFrame, contents }: Sender, ...partitions: Partition[]): boolean {
  return topFrame && partitions.includes(contents.partition);
}

function folderOf(store: LocalStore, key: unknown): string | null {
  try {
    return store.relOf(key);
  } catch {
    return null;
  }
}
