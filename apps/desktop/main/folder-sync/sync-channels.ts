// Answers the main window about its synced folders. A failure is an answer with words for the person.
import { setTimeout as wait } from 'node:timers/promises';
import { type ConflictChoice, GUARD_WORDS, guardOf, type MirrorResult } from '#shared/files/folder-sync.ts';
import { type AppWindow, type DesktopHost, NoWindow } from '../../platform/host.ts';
import { tell } from '../local-view/view-channels.ts';
import { answered, CANCELED, failed } from '../shell/answers.ts';
import type { PickedFolders } from '../shell/picked-folders.ts';
import { mainString } from '../words.ts';
import { FolderNotAllowed, FolderTies } from './folder-ties.ts';
import type { SyncedFolder, SyncOwner } from './sync-config.ts';

/**
 * The window and the owner are functions because they are asked for at the time of each call and
 * may be null then.
 */
export interface FolderSyncOptions {
  mainWindow: () => AppWindow | null;
  serviceOrigin: string;
  /** What every request of the desktop program says about itself. */
  usageHeaders?: () => Record<string, string>;
  /** Whom the workspace on this computer is bound to. */
  getBoundOwner: () => SyncOwner | null;
  /** What the person has picked, for this or for something else. */
  picked?: PickedFolders;
}

export interface FolderSync {
  /** The folders of this computer that are tied to the cloud. */
  tiedFolders(): Promise<string[]>;
}

/**
 * Registers the handlers and gives back a view of the same ties, so `tiedFolders` reads the list
 * anew at each call and includes what the window has added since.
 */
export function installFolderSync(host: DesktopHost, options: FolderSyncOptions): FolderSync {
  const service = {
    origin: options.serviceOrigin,
    // Built at each call, so changed usage headers are picked up. The client name comes last and
    // wins over one of the same key.
    headers: () => ({ ...options.usageHeaders?.(), 'X-LX-Client': 'desktop/folder-sync' }),
    fetch,
    wait,
  };
  const ties = new FolderTies(host.app.userData, service, (path) => host.moveToTrash(path), options.picked);
  registerSyncIPC(host, ties, options);
  return { tiedFolders: async () => (await ties.list()).map(({ localPath }) => localPath) };
}

export function registerSyncIPC(
  host: DesktopHost,
  ties: FolderTies,
  { mainWindow, getBoundOwner }: Pick<FolderSyncOptions, 'mainWindow' | 'getBoundOwner'>,
): void {
  // `say('failed')` looks up "desktop.sync.failed" in the language that the program has at that
  // moment.
  const say = (text: string) => mainString(host.app.locale, `desktop.sync.${text}`);

  host.handle('sync:list', () => answered(async () => ({ folders: await ties.list() })));

  host.handle('sync:get', (_from, cloudPath) =>
    answered(async () => ({ sync: await ties.find(String(cloudPath)) })),
  );

  host.handle('sync:add', (_from, cloudPath, localPath, before) =>
    answered(async () => {
      try {
        const cloudBefore = (before as Partial<SyncedFolder> | undefined)?.cloudPath;
        // An owner that came with the earlier tie goes before the one the workspace is bound to
        // now. `ownerOf` gives null when `before` has no account, and then the bound owner is
        // used.
        await ties.add(String(cloudPath), String(localPath), ownerOf(before) ?? getBoundOwner(), cloudBefore);
      } catch (error) {
        // Only this refusal gets words of its own; other errors go on as they are.
        throw error instanceof FolderNotAllowed ? new Error(say('folderNotAllowed')) : error;
      }
      return {};
    }),
  );

  host.handle('sync:remove', (_from, cloudPath) =>
    answered(async () => {
      await ties.remove(String(cloudPath));
      return {};
    }),
  );

  host.handle('sync:pickLocalFolder', async () => {
    const over = mainWindow();
    if (!over) return failed('No window');
    try {
      const request = { title: 'Choose local folder to sync', choose: 'folder', canMakeFolder: true } as const;
      const [localPath] = await host.pickPaths(over, request);
      // An empty list of picks leaves `localPath` undefined, which counts as canceled.
      if (!localPath) return CANCELED;
      // Noted before the answer goes out, so the pick is on record by the time the window can ask
      // to tie the folder.
      ties.notePicked(localPath);
      return { success: true, localPath };
    } catch (error) {
      // Answered like the missing window above; other errors reject the call.
      if (error instanceof NoWindow) return failed(error.message);
      throw error;
    }
  });

  for (const direction of ['up', 'down'] as const) {
    // Every answer given here has the lists of a `MirrorResult`, empty if the run failed, so the
    // window can read them without looking at `success` first.
    host.handle(direction === 'up' ? 'sync:mirrorUp' : 'sync:mirrorDown', async (_from, cloudPath, token) => {
      const tie = await ties.find(String(cloudPath));
      if (!tie) return { ...NOTHING, success: false, error: say('notTied') };
      try {
        const result = await ties.mirror(direction, tie, tokenOf(token));
        // A run can end without an error and still be named by a guard. It then counts as failed,
        // but keeps its lists.
        const guard = guardOf(result);
        if (guard === 'LOCAL_FOLDER_MISSING')
          tell(mainWindow(), 'sync:local-folder-missing', { cloudPath: tie.cloudPath });
        return guard
          ? { ...result, success: false, error: mainString(host.app.locale, GUARD_WORDS[guard]) }
          : { ...result, success: true };
      } catch (error) {
        // The log gets at most 120 characters of the message, the person only general words. A
        // thrown value without a message is logged itself.
        console.warn('[folder-sync] run failed:', String((error as Error)?.message ?? error).slice(0, 120));
        return { ...NOTHING, success: false, error: say('failed') };
      }
    });
  }

  host.handle('sync:resolveConflict', async (_from, cloudPath, relativePath, choice, token) => {
    const tie = await ties.find(String(cloudPath));
    // An untied folder gives a plain false, not an answer with words as the mirrors do.
    if (!tie) return false;
    return ties.resolve(tie, String(relativePath), choice as ConflictChoice, tokenOf(token));
  });
}

/**
 * Spread into a new object at each use, but the arrays are shared by all those answers, so nothing
 * may be pushed into them.
 */
const NOTHING: MirrorResult = { uploaded: [], downloaded: [], conflicts: [], left: [], errors: [] };

/**
 * Null and undefined are read as an empty object. `{ accountId: 'a1' }` gives a1 with a null
 * workspace; without a string as the account there is no owner at all.
 */
function ownerOf(tie: unknown): SyncOwner | null {
  const { accountId, workspaceId } = (tie ?? {}) as Partial<SyncOwner>;
  if (typeof accountId !== 'string') return null;
  return { accountId, workspaceId: typeof workspaceId === 'string' ? workspaceId : null };
}

/**
 * Whatever the window sends, the ties get a string.
 */
function tokenOf(token: unknown): string {
  return typeof token === 'string' ? token : '';
}
