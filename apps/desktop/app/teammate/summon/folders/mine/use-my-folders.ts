// The state behind the list of the person's folders. A failure leaves the rows as they were, and is said.
import { useCallback, useEffect, useMemo, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { PhotoAccess } from '#shared/teammate/records/mine.ts';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { pickFailure } from '../../../hosts/pick-failure.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../../model/use-teammate.ts';
import { switchedTeam } from '../sharing/team-switch.ts';
import { type MyFolderRow, myFolderRows, type Named } from './folder-rows.ts';

export interface MyFoldersGiven {
  t: Translate;
  tm: TeammateModel;
  host: TeammateHost;
  firms: readonly Named[];
  say(text: string): void;
  onAdded?: (() => void) | undefined;
}

/**
 * Rows are marked by their path and not by their place, so a mark still fits after `rows` has been
 * built anew.
 */
export interface MyFoldersState {
  rows: readonly MyFolderRow[];
  /** The path of the one that has just come. */
  added: string | null;
  /** Of the row that is being removed. */
  busy: string | null;
  /** Of the row about which the person is asked. */
  confirming: string | null;
  confirm(path: string | null): void;
  /** Without a path, the person picks a folder. */
  add(path?: string): Promise<void>;
  remove(row: MyFolderRow): Promise<void>;
  photos: { access: PhotoAccess; isBusy: boolean; allow(): Promise<void> } | null;
}

const log = createLogger('teammate');

/**
 * The rows are joined from two sources: the shared folders in the model's state, and `own`, which
 * is kept here. `own` changes through `reload`, through the host's events and through the edits in
 * `add` and `remove`; the shared ones change only with `tm.state`.
 */
export function useMyFolders({ t, tm, host, firms, say, onAdded }: MyFoldersGiven): MyFoldersState {
  const { mine } = host;
  const { folders, workspaces } = tm.state;
  const [own, setOwn] = useState<readonly OwnFolder[]>([]);
  const [added, setAdded] = useState<string | null>(null);
  const [busy, setBusy] = useState<string | null>(null);
  const [confirming, confirm] = useState<string | null>(null);
  const photos = usePhotos({ t, host, say });
  // It catches its own errors, so `add` and `remove` can await it after their work is done without
  // a failed reading being told as a failed adding or removing.
  const reload = useCallback(async (): Promise<void> => {
    try {
      if (mine?.folders) setOwn(await mine.folders());
    } catch (error) {
      log.warn('[my-folders] not read', { code: errCode(error) });
    }
  }, [mine]);
  useEffect(() => {
    void reload();
    // The event brings the whole list, which replaces `own`. What `subscribe` returns is handed to
    // React as the clean-up of this effect.
    return host.subscribe((event) => event.type === 'mine-folders' && setOwn(event.folders));
  }, [host, reload]);
  const rows = useMemo(() => {
    // Workspaces of another kind than STANDARD are not handed on as teams.
    const teams = workspaces.filter(({ kind }) => kind === 'STANDARD').map(switchedTeam);
    return myFolderRows(folders, own, teams, firms);
  }, [folders, own, workspaces, firms]);

  async function add(path?: string): Promise<void> {
    try {
      // Without a path the host is called with no argument at all, rather than with an explicit
      // undefined.
      const folder = await mine!.add!(...(path === undefined ? [] : [path]));
      if (folder) {
        // The old entry of the same path is taken out first, so a folder added twice stays one
        // entry and moves to the end.
        setOwn((now) => [...now.filter((one) => one.path !== folder.path), folder]);
        setAdded(folder.path);
      }
      await reload();
      onAdded?.();
    } catch (error) {
      log.warn('[my-folders] add failed', { code: errCode(error) });
      say(t(pickFailure(error, 'teammate.shared.addFailed')));
    }
  }

  async function remove({ path, name: folder, shared, mine: isSearched }: MyFolderRow): Promise<void> {
    setBusy(path);
    try {
      // Sharing ends before searching. If the first call fails, the second isn't made and the
      // entry stays in `own`.
      if (shared) await tm.actions.removeFolder(path);
      if (isSearched) await mine?.remove?.(path);
      setOwn((now) => now.filter((one) => one.path !== path));
      // The question is closed only after success. After a failure `confirming` still holds the
      // path, while `finally` frees the row, so the person can try again from there.
      confirm(null);
      say(t('teammate.folders.removed', { folder }));
      log.info('[my-folders] removed', { shared, mine: isSearched });
      await reload();
    } catch (error) {
      log.warn('[my-folders] remove failed', { shared, code: errCode(error) });
      say(t('teammate.folders.removeFailed', { folder }));
    } finally {
      setBusy(null);
    }
  }

  return { rows, added, busy, confirming, confirm, add, remove, photos };
}

/** Null where the system lets nobody ask. */
function usePhotos({ t, host, say }: Pick<MyFoldersGiven, 't' | 'host' | 'say'>): MyFoldersState['photos'] {
  // Missing on a host without `mine` or without photos. The effect then does nothing and the hook
  // returns null.
  const photos = host.mine?.photos;
  const [access, setAccess] = useState<PhotoAccess | null>(null);
  const [isBusy, setBusy] = useState(false);
  useEffect(() => {
    photos?.state().then(setAccess, (error) => {
      log.warn('[my-folders] photos not read', { code: errCode(error) });
    });
  }, [photos]);
  // Also null until the first answer has come, and for as long as reading the state has failed.
  if (!photos || !access) return null;
  return {
    access,
    isBusy,
    async allow() {
      setBusy(true);
      try {
        // The answer to the request is the new access, so the state needn't be read again.
        setAccess(await photos.allow());
      } catch (error) {
        log.warn('[my-folders] photos allow failed', { code: errCode(error) });
        say(t('teammate.settings.saveFailed'));
      } finally {
        setBusy(false);
      }
    },
  };
}
