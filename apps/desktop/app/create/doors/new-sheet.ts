// Makes an empty sheet in a folder and opens it, where new sheets are offered.
import { useEffect, useMemo, useRef, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { blankSheetHtml, sheetTitleFromFile } from '#shared/page/format/blank-sheet.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { clientFlags } from '../../core/service/platform-flags.ts';
import type { Translate } from '../../core/words/translate.ts';
import { createNamedFile, type PlacePage } from '../../drive/files/new-file.ts';

export interface NewSheetDeps {
  t: Translate;
  locale: string;
  placePage: PlacePage;
  openFile(path: string): void;
}

export interface NewSheet {
  available: boolean;
  /** Whether that is known by now. */
  isKnown: boolean;
  /** Answers the sheet's path. While one is being made, further calls answer null. */
  create(folder: string | null | undefined): Promise<string | null>;
  /**
   * The screen fills this in. `create` reads it at each call and answers null as long as it is
   * empty.
   */
  deps: { current: NewSheetDeps | null };
}

const log = createLogger('create-sheet');

/** The service says whether it takes sheets, and nothing until then; on this computer they always are. */
export function useCreateSheetFlag(userId: string | undefined): boolean | undefined {
  // The answer remembers whom it was given for. After a change of user the old one no longer
  // matches, so the flag is unknown again until the new answer arrives.
  const [answer, setAnswer] = useState<{ to: string; isYes: boolean } | null>(null);
  const isLocal = isLocalContext();
  useEffect(() => {
    if (!userId || isLocal) return;
    const stop = new AbortController();
    clientFlags().then(
      (flags) => {
        if (stop.signal.aborted) return;
        // Flags that can't be read count as a no, not as unknown, so nobody waits on them for
        // ever.
        if (!flags) log.warn('[create-sheet] unreadable flag answer — hiding New sheet');
        setAnswer({ to: userId, isYes: flags?.createSheet === true });
      },
      () => {
        if (stop.signal.aborted) return;
        log.warn('[create-sheet] flag read failed — hiding New sheet');
        setAnswer({ to: userId, isYes: false });
      },
    );
    return () => stop.abort();
  }, [userId, isLocal]);
  // Both cases are settled without the service: true on this computer, false when there is no user
  // elsewhere.
  if (isLocal || !userId) return isLocal;
  return answer?.to === userId ? answer.isYes : undefined;
}

export function useNewSheet(userId: string | undefined): NewSheet {
  const isAllowed = useCreateSheetFlag(userId);
  const deps = useRef<NewSheetDeps | null>(null);
  // Made once, so that all calls share one `isBusy` and the function stays the same between
  // renders. Whatever may change has to come through `deps`, not from the closure.
  const create = useMemo(() => {
    let isBusy = false;
    return async (folder: string | null | undefined) => {
      const host = deps.current;
      if (!host || !folder || isBusy) return null;
      // Set before the first await, so a second press right after the first already finds it.
      isBusy = true;
      try {
        return await makeSheet(host, folder);
      } catch (error) {
        log.error('[create-sheet] could not make the sheet', String(error).slice(0, 120));
        showToast(host.t('drive.newSheetFailed'), { kind: 'error', code: 'create_failed' });
        return null;
      } finally {
        // Also runs after a failure; otherwise one failed sheet would block all later ones.
        isBusy = false;
      }
    };
  }, []);
  return { available: isAllowed === true, isKnown: isAllowed !== undefined, create, deps };
}

async function makeSheet(host: NewSheetDeps, target: string): Promise<string> {
  const { t, locale, placePage, openFile } = host;
  const path = await placePage(target, t('drive.untitledSheet'), async (folder, fileName) => {
    const file = await createNamedFile(folder, fileName);
    if (!file.path) throw new Error(file.error ?? 'the file could not be made');
    // Taken from the name that the file got, which needn't be the one asked for.
    const title = sheetTitleFromFile(file.name ?? '', leafOf(folder));
    const content = blankSheetHtml(title, t('drive.sheetTabDefault'), locale);
    const written = await window.veskarune.writeFile(file.path, content);
    if (written.success) return file.path;
    // The file exists before its content does, so a failed write would leave an empty one behind.
    // If the removal fails too, that is passed over and the write's own error is thrown.
    await window.veskarune.deleteItem(file.path).catch(() => null);
    throw new Error(written.error ?? 'the file could not be written');
  });
  // Reached only once the sheet has been placed; a failure goes to `create`, which shows the
  // notice.
  openFile(path);
  return path;
}
