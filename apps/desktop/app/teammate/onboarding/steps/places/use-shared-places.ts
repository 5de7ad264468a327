// The state behind the choice of folders for others. What was picked in a browser is shared by then; a suggestion is shared
// with the press on the main button.
import { useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { useIsShown } from '../../../../core/service/use-is-shown.ts';
import { droppedFolders } from '../../../hosts/browser-folders.ts';
import { type DropSummary, prePick, summarizeDrop } from './pre-pick.ts';
import type { SharePlacesProps } from './share-places.tsx';

export interface SharedPlaceRow {
  /** "pick:" and the path for one that was picked in the step. */
  key: string;
  path: string;
  name: string;
  sub?: string | undefined;
  kind: 'suggested' | 'picked' | 'shared';
}

const log = createLogger('tm-onboard');

export function useSharedPlaces({
  host,
  teamIds,
  isDesktop,
  shared,
  onShared,
}: Omit<SharePlacesProps, 't' | 'onLater'>) {
  const [rows, setRows] = useState<readonly SharedPlaceRow[]>(() =>
    shared.map(({ path, name }) => ({ key: `pick:${path}`, path, name, kind: 'shared' })),
  );
  const [checked, setChecked] = useState<ReadonlySet<string>>(() => new Set(rows.map(({ key }) => key)));
  const [busy, setBusy] = useState<'pick' | 'share' | null>(null);
  const [isFailed, setFailed] = useState(false);
  const [drop, setDrop] = useState<DropSummary | null>(null);
  const isShown = useIsShown();
  const options = teamIds ? { workspaceIds: teamIds } : undefined;

  useEffect(() => {
    if (!host.shareSuggestedFolder) return;
    host.suggestFolders?.().then(
      (found) => {
        if (!isShown()) return;
        setRows((now) => [
          ...found.map((one): SharedPlaceRow => ({ ...one, key: one.path, kind: 'suggested' })),
          ...now,
        ]);
        // Whoever has chosen before has left these out.
        if (shared.length === 0) setChecked((now) => new Set([...now, ...prePick(found)]));
      },
      (error) => log.warn('[tm-onboard] suggestions failed', { code: errCode(error) }),
    );
  }, [host, shared, isShown]);

  const clear = (): void => {
    setFailed(false);
    setDrop(null);
  };

  async function pick(): Promise<void> {
    if (busy) return;
    clear();
    setBusy('pick');
    try {
      const folder = await host.addFolder(options);
      if (!folder || !isShown()) return;
      log.info('[tm-onboard] folder picked and shared');
      if (isDesktop) return onShared(1);
      const { path, name } = folder;
      const key = `pick:${path}`;
      setRows((now) => [...now.filter((row) => row.key !== key), { key, path, name, kind: 'picked' }]);
      setChecked((now) => new Set([...now, key]));
    } catch (error) {
      const code = errCode(error);
      log.warn('[tm-onboard] pick failed', { code });
      if (code === 'BLOCKED_FOLDER') setDrop(summarizeDrop([{ ok: false, code }]));
      else setFailed(true);
    } finally {
      setBusy(null);
    }
  }

  async function share(): Promise<void> {
    if (busy) return;
    clear();
    setBusy('share');
    const missed = new Set<string>();
    const wanted = rows.filter(({ key }) => checked.has(key));
    for (const { key, path, kind } of wanted) {
      if (kind !== 'suggested') continue;
      try {
        await host.shareSuggestedFolder!(path, options);
      } catch (error) {
        log.warn('[tm-onboard] share failed', { code: errCode(error) });
        missed.add(key);
      }
    }
    setBusy(null);
    if (!isShown()) return;
    if (missed.size === 0) return onShared(wanted.length);
    setFailed(true);
    setChecked((now) => now.difference(missed));
    // The others are shared by now, and the next press goes on with them.
    const isShared = ({ key }: SharedPlaceRow): boolean => checked.has(key) && !missed.has(key);
    setRows((now) => now.map((row) => (isShared(row) ? { ...row, kind: 'picked' } : row)));
  }

  return {
    rows,
    checked,
    busy,
    isFailed,
    drop,
    pick,
    share,
    toggle: (key: string) => setChecked((now) => now.symmetricDifference(new Set([key]))),
    /** Only says how a folder is chosen, or why such a one can't be. */
    async dropped(data: DataTransfer): Promise<void> {
      clear();
      setDrop(summarizeDrop(await droppedFolders(data)));
    },
  };
}
