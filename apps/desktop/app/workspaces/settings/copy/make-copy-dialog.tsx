// Copies a workspace: its folders are chosen, and then people watch, or close the dialog and come back later.

import { CircleCheck, Folder, LoaderCircle } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { CopyFolder, CopyJob } from '#shared/service/workspace-admin.ts';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { Meter } from '../../../core/kit/figures/figures.tsx';
import { ask } from '../../../core/service/ask.ts';
import { reasonFor } from '../../../core/service/network-error.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import { LoadedRows } from '../loaded-rows.tsx';
import type { MadeWorkspace } from '../settings-host.ts';
import { choiceState, chosenIds, isSettled, progressShare, toggleAll, toggleFolder } from './copy-job.ts';
import { useCopyJob } from './use-copy-job.ts';
import './make-copy-dialog.css';
import { useProblem } from '../../../core/service/use-problem.ts';

/**
 * `onWorkspaceAdded` is called without a click, as soon as the followed copy reports that it is
 * done. `onOpenWorkspace` is called only from the button that then appears.
 */
export interface MakeCopyDialogProps {
  workspace: WorkspaceSummary;
  onClose(): void;
  onOpenWorkspace(made: MadeWorkspace): void;
  onWorkspaceAdded(made: MadeWorkspace): void;
}

/** Above the settings. */
const LAYER = 950;

/**
 * `copy.jobId` decides which of two faces is drawn: while it is empty, the folders to choose from;
 * otherwise the progress. `useCopyJob` reads the remembered id on mount, so a dialog reopened
 * during a copy starts at the progress. Closing the dialog doesn't cancel the copy.
 */
export function MakeCopyDialog(props: MakeCopyDialogProps): ReactNode {
  const { workspace, onClose, onOpenWorkspace, onWorkspaceAdded } = props;
  const { t } = useTranslation();
  // A job that is done but names no workspace adds nothing to the host.
  const copy = useCopyJob(workspace.id, ({ workspace: made }) => made && onWorkspaceAdded(made));
  // Null means that the person hasn't touched the boxes, which is different from an empty set,
  // where every box was cleared. Filling it with an empty set at the start would show all folders
  // as not chosen.
  const [chosen, setChosen] = useState<ReadonlySet<string> | null>(null);
  const [problem, setProblem] = useProblem();
  const [isStarting, setStarting] = useState(false);
  const readFolders = async () =>
    (await ask('GET /workspaces/:workspace/clone', { workspace: workspace.id })).folders;
  // Being a hook, this runs on each render, also while a copy is followed. Only the drawing
  // depends on `jobId`, so the folders can be offered again after `forget`.
  const offered = useAnswer('workspace-copy', workspace.id, readFolders, t('wss.loadFailed'));
  const folders = offered.answer ?? [];
  /** All, until the person has a say in it. */
  const choice = chosen ?? new Set(folders.map(({ id }) => id));
  // Goes through the offered folders, not the set: ids that are no longer offered drop out, and
  // the order is that of the list. With a, b, c offered and c, a chosen, the result is a, c.
  const wanted = chosenIds(folders, choice);
  const made = copy.job?.view === 'done' ? copy.job.workspace : undefined;
  const name = shownWorkspaceName(workspace.name, t);

  const start = async (): Promise<void> => {
    if (isStarting) return;
    setStarting(true);
    setProblem('');
    // The catch turns a failure into text, so the next line runs in both cases and the button is
    // freed again. On success `copy.start` has set the job id, and the dialog changes to the
    // progress.
    await copy.start(wanted).catch((error) => setProblem(reasonFor(error, t('wss.copy.startFailed'))));
    setStarting(false);
  };

  // Over without a new workspace means failed, interrupted, or done with no workspace named. The
  // footer then offers another try, which calls `forget` and returns to the folders. The earlier
  // choice is still there, because it is kept in this component and not in the job.
  const isOver = copy.job !== null && isSettled(copy.job);
  return (
    <QuietDialog
      title={t('wss.copy.title', { name })}
      subtitle={copy.jobId ? undefined : t('wss.copy.lede')}
      testId="make-copy"
      layer={LAYER}
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t(copy.jobId ? 'common.close' : 'common.cancel')}</QuietGhost>
          {!copy.jobId && (
            <QuietPrimary disabled={wanted.length === 0 || isStarting} onClick={() => void start()}>
              {t('wss.copy.start')}
            </QuietPrimary>
          )}
          {made && <QuietPrimary onClick={() => onOpenWorkspace(made)}>{t('wss.copy.openCopy')}</QuietPrimary>}
          {isOver && !made && <QuietPrimary onClick={copy.forget}>{t('wss.copy.again')}</QuietPrimary>}
        </>
      }
    >
      {copy.jobId ? (
        <Progress job={copy.job} />
      ) : (
        <LoadedRows loaded={offered}>
          {(all) =>
            all.length === 0 ? (
              <p>{t('wss.copy.nothing')}</p>
            ) : (
              <fieldset className="wsc-folders">
                <legend className="ds-hidden-text">{t('wss.copy.folders')}</legend>
                <AllFolders
                  state={choiceState(all, choice)}
                  onToggle={() => setChosen(toggleAll(all, choice))}
                />
                {all.map((folder) => (
                  <label key={folder.id}>
                    <input
                      type="checkbox"
                      checked={choice.has(folder.id)}
                      onChange={() => setChosen(toggleFolder(choice, folder.id))}
                    />
                    <Folder size={16} aria-hidden="true" />
                    <span dir="auto">{folder.name}</span>
                  </label>
                ))}
              </fieldset>
            )
          }
        </LoadedRows>
      )}
      <p className="ds-problem" role="alert">
        {problem}
      </p>
    </QuietDialog>
  );
}

/**
 * One box for the whole list. From 'some' a click selects everything, and from 'all' it clears
 * everything: with 2 of 3 folders chosen, the first click gives 3 and the second gives none.
 */
function AllFolders(props: { state: 'none' | 'some' | 'all'; onToggle(): void }): ReactNode {
  const { t } = useTranslation();
  const box = useRef<HTMLInputElement>(null);
  // `indeterminate` exists only as a property of the DOM element, with no HTML attribute for it,
  // so it has to be set through the ref after rendering.
  useEffect(() => {
    if (box.current) box.current.indeterminate = props.state === 'some';
  }, [props.state]);
  return (
    <label className="wsc-all">
      <input ref={box} type="checkbox" checked={props.state === 'all'} onChange={props.onToggle} />
      {t('wss.copy.all')}
    </label>
  );
}

/**
 * The record covers each view of a job, so a new one needs a text before this compiles. Starting
 * and copying are told alike.
 */
const TOLD: Record<CopyJob['view'], string> = {
  starting: 'wss.copy.running',
  copying: 'wss.copy.running',
  done: 'wss.copy.done',
  failed: 'wss.copy.failed',
  interrupted: 'wss.copy.interrupted',
};

/**
 * `job` is null when a remembered copy has been found but not yet read. It is then told as
 * starting, with a share of 0 and no folders. Of 4 folders with one done, one half copied and two
 * waiting, the meter gets (1 + 0.5 × 0.98) / 4 = 0.3725.
 */
function Progress({ job }: { job: CopyJob | null }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="wsc-progress">
      <p role="status">{t(TOLD[job?.view ?? 'starting'])}</p>
      <Meter share={progressShare(job)} label={t('wss.copy.progress')} least={0.012} />
      <ul>
        {job?.folders.map(({ id, name, state }) => (
          <li key={id} data-state={state}>
            <FolderMark state={state} />
            <span dir="auto">{name}</span>
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * States other than done and copying share the plain folder. The marks are hidden from screen
 * readers, which get the state of the whole copy from the status line above.
 */
function FolderMark({ state }: Pick<CopyFolder, 'state'>): ReactNode {
  if (state === 'done') return <CircleCheck size={16} aria-hidden="true" />;
  if (state === 'copying') return <LoaderCircle className="wsc-turning" size={16} aria-hidden="true" />;
  return <Folder size={16} aria-hidden="true" />;
}
