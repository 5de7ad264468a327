// Makes one side of a synced folder like the other, and tells what that changed: the person chooses which side counts.

import { CloudDownload, CloudUpload } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { DELETED, guardOf, type MirrorResult, type SyncConflict } from '#shared/files/folder-sync.ts';
import type { SyncRunAnswer } from '#shared/shell/channels.ts';
import { isElectron } from '../../core/host/host.ts';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { errText } from '../../core/service/network-error.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { endSync } from './end-sync.ts';
import { SyncConflictDialog } from './sync-conflict-dialog.tsx';
import './sync.css';
import { useProblem } from '../../core/service/use-problem.ts';

export interface SyncOverlayProps {
  /** The drive folder. */
  cloudPath: string;
  /**
   * Names the folder in the title and in messages, and is handed on when the sync is ended.
   */
  folderName: string;
  /** The folder on this computer; empty where only the browser knows it. */
  localPath: string;
  /** How far the run has come, where that is known. */
  progress?: { done: number; total: number } | null;
  /** A run has ended, whether or not the dialog is still open. These files were left for the person to settle. */
  onSynced?(conflicts: readonly SyncConflict[]): void;
  onClose(): void;
}

type Direction = 'up' | 'down';

/**
 * Limits the names that are listed; the counts above them still cover everything.
 */
const SHOWN_NAMES = 20;

/**
 * Goes from choosing through running to done, and never back: another run needs the dialog to be
 * opened again. When files are left to settle, the conflict dialog takes the place of this one.
 */
export function SyncOverlay(props: SyncOverlayProps): ReactNode {
  const { cloudPath, folderName, localPath, progress, onClose } = props;
  const { t } = useTranslation();
  // The first value is never shown, since a run sets its direction before the phase changes.
  const [direction, setDirection] = useState<Direction>('up');
  const [phase, setPhase] = useState<'choosing' | 'running' | 'done'>('choosing');
  const [result, setResult] = useState<MirrorResult | null>(null);
  const [error, setError] = useProblem(folderName);
  const [isSettling, setSettling] = useState(false);

  // Ends in "done" whatever happens, with an error, a result or both: an answer without success
  // can still carry lists of what was changed before it failed.
  const runMirror = async (chosen: Direction): Promise<void> => {
    setDirection(chosen);
    setPhase('running');
    setResult(null);
    setError('');
    // Stays empty when the run throws or nobody is signed in, so the caller is told of an ended
    // run in these cases too.
    let unsettled: string[] = [];
    try {
      const answer = await mirror(chosen, cloudPath);
      if (!answer) setError(t('sync.errNotSignedIn'));
      else {
        if (!answer.success) setError(answer.error || t('sync.errFailed'));
        // Each list may be absent from the answer, and the summary reads the length of each, so
        // missing ones become empty.
        const { uploaded = [], downloaded = [], conflicts = [], left = [], errors = [] } = answer;
        const done = { uploaded, downloaded, conflicts, left, errors };
        // A run that was stopped at once has nothing to sum up, and its error says why.
        if (!guardOf(done)) setResult(done);
        // Taken from the answer and not from the result, which isn't kept for a run that was
        // stopped at once.
        unsettled = conflicts;
      }
    } catch (failure) {
      setError(errText(failure, t('sync.errFailed')));
    }
    setPhase('done');
    props.onSynced?.(asConflicts(unsettled));
  };

  // The dialog stays open when endSync doesn't answer with true.
  const stopSyncing = async (): Promise<void> => {
    if (await endSync({ cloudPath, folderName })) onClose();
  };

  // Stands below all hooks, because React needs the same hooks in the same order on each render,
  // also on those that return here.
  if (isSettling && result) {
    const conflicts = asConflicts(result.conflicts);
    const close = (): void => {
      props.onSynced?.([]);
      onClose();
    };
    return <SyncConflictDialog cloudPath={cloudPath} conflicts={conflicts} onClose={close} />;
  }
  // Decides what the main button does: with conflicts it opens the list to settle them and a
  // second button closes, without them it closes the dialog itself.
  const hasConflicts = phase === 'done' && Boolean(result?.conflicts.length);
  // The footer has no button while a run is going on. The local path is left out where it is empty
  // or says no more than the folder's name.
  return (
    <QuietDialog
      title={t('sync.title', { name: folderName })}
      subtitle={localPath && localPath !== folderName && <span className="fs-path">{localPath}</span>}
      testId="folder-sync"
      width={480}
      onClose={onClose}
      footer={
        phase === 'choosing' ? (
          <QuietGhost onClick={() => void stopSyncing()}>{t('sync.stop')}</QuietGhost>
        ) : (
          phase === 'done' && (
            <>
              {hasConflicts && <QuietGhost onClick={onClose}>{t('common.close')}</QuietGhost>}
              <QuietPrimary onClick={hasConflicts ? () => setSettling(true) : onClose}>
                {t(hasConflicts ? 'sync.settle' : 'common.close')}
              </QuietPrimary>
            </>
          )
        )
      }
    >
      {phase === 'choosing' && (
        <div className="fs-actions">
          <ActionButton
            accent="var(--ds-accent)"
            icon={<CloudUpload size={22} strokeWidth={1.6} />}
            title={t('sync.upTitle')}
            subtitle={t('sync.upHint')}
            onClick={() => void runMirror('up')}
          />
          <ActionButton
            accent="var(--ds-warn)"
            icon={<CloudDownload size={22} strokeWidth={1.6} />}
            title={t('sync.downTitle')}
            subtitle={t('sync.downHint')}
            onClick={() => void runMirror('down')}
          />
          <p className="fs-promise">{t('sync.promise')}</p>
        </div>
      )}
      {phase === 'running' && (
        <p className="fs-running" role="status">
          <span className="ds-spinner" aria-hidden="true" />
          {t(direction === 'up' ? 'sync.runningUp' : 'sync.runningDown')}
          {progress && <span aria-hidden="true">{t('sync.progress', { ...progress })}</span>}
        </p>
      )}
      {error && (
        <p className="fs-error" role="alert">
          {error}
        </p>
      )}
      {phase === 'done' && result && <SyncResultSummary result={result} direction={direction} t={t} />}
    </QuietDialog>
  );
}

/**
 * A run names conflicts by path alone, while the conflict dialog and onSynced take objects.
 */
function asConflicts(paths: readonly string[]): SyncConflict[] {
  return paths.map((relativePath) => ({ relativePath }));
}

/** Null when nobody is signed in. */
async function mirror(direction: Direction, cloudPath: string): Promise<SyncRunAnswer | null> {
  // The desktop shell is handed the token with each run, so a missing one is noticed here before
  // anything starts.
  if (isElectron()) {
    const token = getAuthToken();
    if (!token) return null;
    const channel = direction === 'up' ? 'sync:mirrorUp' : 'sync:mirrorDown';
    return window.veskarune.invoke(channel, cloudPath, token);
  }
  const { performBrowserMirrorUp, performBrowserMirrorDown } = await import('./browser-sync.ts');
  const run = direction === 'up' ? performBrowserMirrorUp : performBrowserMirrorDown;
  // The browser's run has no success of its own. Trouble with single files comes in its errors,
  // which the summary counts, and a rejection reaches the catch in runMirror.
  return { ...(await run(cloudPath)), success: true };
}

function ActionButton(props: {
  accent: string;
  icon: ReactNode;
  title: string;
  subtitle: string;
  onClick(): void;
}): ReactNode {
  // The icon is hidden from screen readers, since title and hint already say what the button does.
  return (
    <button type="button" className="fs-action" style={{ borderColor: props.accent }} onClick={props.onClick}>
      <span style={{ color: props.accent }} aria-hidden="true">
        {props.icon}
      </span>
      <span>
        <b>{props.title}</b>
        <small>{props.subtitle}</small>
      </span>
    </button>
  );
}

/**
 * Counts only the side that the run was to change: uploads for "up", downloads for "down".
 */
export function SyncResultSummary(props: {
  result: Pick<MirrorResult, 'uploaded' | 'downloaded' | 'left' | 'errors'>;
  direction: Direction;
  t: Translate;
}): ReactNode {
  const { result, direction, t } = props;
  const { errors, left } = result;
  const changes = direction === 'up' ? result.uploaded : result.downloaded;
  // Deletions stand in the same list as copies, told apart by a prefix. Of five entries with two
  // prefixed, the summary shows 3 copied and 2 deleted.
  const deletions = changes.filter((entry) => entry.startsWith(DELETED)).length;
  const n = String(changes.length - deletions);
  // The note on kept files appears only for deletions on this computer made by the browser, whose
  // picked folder sets files aside to remove them. What was left is worded by the side it lies on:
  // the cloud after "up", here after "down".
  return (
    <div className="fs-summary">
      <h3>{t('sync.summaryHeading')}</h3>
      <ul>
        <li>{t(direction === 'up' ? 'sync.summaryUploaded' : 'sync.summaryDownloaded', { n })}</li>
        <li>{t('sync.summaryDeleted', { n: String(deletions) })}</li>
        {deletions > 0 && direction === 'down' && !isElectron() && <li>{t('sync.summaryKept')}</li>}
        {left.length > 0 && (
          <li>
            {t(direction === 'up' ? 'sync.summaryLeftCloud' : 'sync.summaryLeftHere', {
              n: String(left.length),
            })}
          </li>
        )}
        {errors.length > 0 && (
          <li className="fs-error">{t('sync.summaryErrors', { n: String(errors.length) })}</li>
        )}
      </ul>
      {left.length > 0 && <pre className="fs-names">{left.slice(0, SHOWN_NAMES).join('\n')}</pre>}
      {errors.length > 0 && <pre className="fs-names">{errors.slice(0, SHOWN_NAMES).join('\n')}</pre>}
    </div>
  );
}
