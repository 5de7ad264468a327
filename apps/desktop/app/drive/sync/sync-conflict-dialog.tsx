// Lists the files of a synced folder that have changed on both sides. The person keeps one of the two, file by file or
// for all at once.

import { Check } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { ConflictChoice, SyncConflict } from '#shared/files/folder-sync.ts';
import { isElectron } from '../../core/host/host.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './sync.css';

export interface SyncConflictDialogProps {
  /** The drive folder. */
  cloudPath: string;
  /**
   * Stays the full list while the dialog is open; what has been settled is kept in the dialog's
   * own state.
   */
  conflicts: readonly SyncConflict[];
  onClose(): void;
}

const log = createLogger('sync-conflict');

/**
 * Every choice, for one file or for all, runs through resolve, which settles the files and marks
 * them by their path. Settled rows stay in the list with a check mark, and once none is open the
 * footer offers only to close.
 */
export function SyncConflictDialog({ cloudPath, conflicts, onClose }: SyncConflictDialogProps): ReactNode {
  const { t } = useTranslation();
  const [resolved, setResolved] = useState<ReadonlySet<string>>(new Set());
  const [isResolving, setResolving] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  // Worked out anew on each render, so the buttons for all never touch a file that is settled
  // already.
  const open = conflicts.filter(({ relativePath }) => !resolved.has(relativePath));

  /** Answers whether every one of them is settled. */
  const resolve = async (paths: readonly string[], choice: ConflictChoice): Promise<boolean> => {
    setResolving(true);
    setFailed(false);
    let failures = 0;
    // One after the other, and a failure doesn't stop the rest: of three files with the second
    // failing, the first and third are marked and the second stays open for another try.
    for (const path of paths) {
      // A rejected call counts like an answer of false, so the loop goes on and the buttons are
      // always freed at the end.
      const isSettled = await settle(cloudPath, path, choice).catch(() => false);
      // Built from the state before it, since several files may be settled within one call, whose
      // own view of the set is out of date after the first. A new Set is needed for React to
      // notice the change.
      if (isSettled) setResolved((before) => new Set(before).add(path));
      else failures++;
    }
    // Only the number is logged, not the paths.
    if (failures > 0) log.error('[sync-conflict] failed to resolve conflict', { count: failures });
    setFailed(failures > 0);
    setResolving(false);
    return failures === 0;
  };
  // Doesn't close the dialog even after the last file; the person does that with the button in the
  // footer.
  const resolveOne = (relativePath: string, choice: ConflictChoice): Promise<boolean> =>
    resolve([relativePath], choice);
  // Closes only when every open file was settled. Otherwise the dialog stays, with the message and
  // the rows that are left.
  const resolveAll = async (choice: ConflictChoice): Promise<void> => {
    const paths = open.map(({ relativePath }) => relativePath);
    if (await resolve(paths, choice)) onClose();
  };

  // All choices are disabled while one is being carried out, so two runs can't overlap and reset
  // each other's state.
  return (
    <QuietDialog
      title={t('sync.conflictTitle')}
      subtitle={t('sync.conflictHint')}
      testId="sync-conflicts"
      width={560}
      isUnasked
      onClose={onClose}
      footer={
        open.length > 0 ? (
          <>
            <QuietGhost disabled={isResolving} onClick={() => void resolveAll('keep-local')}>
              {t('sync.allLocal')}
            </QuietGhost>
            <QuietGhost disabled={isResolving} onClick={() => void resolveAll('keep-cloud')}>
              {t('sync.allCloud')}
            </QuietGhost>
          </>
        ) : (
          <QuietPrimary onClick={onClose}>{t('common.close')}</QuietPrimary>
        )
      }
    >
      <ul className="fs-conflicts" aria-busy={isResolving}>
        {conflicts.map(({ relativePath }) => (
          <li key={relativePath}>
            <span title={relativePath}>{relativePath}</span>
            {resolved.has(relativePath) ? (
              <Check size={18} role="img" aria-label={t('sync.settled')} />
            ) : (
              <div>
                <Button
                  look="outline"
                  disabled={isResolving}
                  onClick={() => void resolveOne(relativePath, 'keep-local')}
                >
                  {t('sync.keepLocal')}
                </Button>
                <Button
                  look="outline"
                  disabled={isResolving}
                  onClick={() => void resolveOne(relativePath, 'keep-cloud')}
                >
                  {t('sync.keepCloud')}
                </Button>
              </div>
            )}
          </li>
        ))}
      </ul>
      <p className="fs-promise">{t('sync.summaryKept')}</p>
      {hasFailed && (
        <p className="fs-error" role="alert">
          {t('sync.errNotSettled')}
        </p>
      )}
    </QuietDialog>
  );
}

/**
 * On the desktop the shell settles the file and gets the token along, empty when there is none. In
 * a browser it is done here.
 */
async function settle(cloudPath: string, relativePath: string, choice: ConflictChoice): Promise<boolean> {
  if (isElectron())
    return window.veskarune.invoke(
      'sync:resolveConflict',
      cloudPath,
      relativePath,
      choice,
      getAuthToken() ?? '',
    );
  // Loaded only when needed, so the desktop app never fetches the browser's sync for this.
  const { ensureBrowserSyncPermission } = await import('./browser-sync.ts');
  const { resolveBrowserConflict } = await import('./resolve-conflict.ts');
  // After a reload, this also finds the folder again.
  if (!(await ensureBrowserSyncPermission(cloudPath))) return false;
  // Has to come after the permission: without an active sync for this folder it answers false at
  // once.
  return resolveBrowserConflict(cloudPath, relativePath, choice);
}
