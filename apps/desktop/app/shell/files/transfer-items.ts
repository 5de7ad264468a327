// Copies or moves items to another workspace, one after another.
import { leafOf } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiFetch, FOLDERS_TAKE_MS } from '../../core/service/api-client.ts';
import { createStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { moveTies } from '../../drive/sync/move-ties.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { removing } from './follow-item.ts';
import { moveDrafts } from './move-drafts.ts';
import { refusalOf } from './refusal.ts';
import { type TransferItem, type TransferRequest, transferOverlay } from './transfer-doors.ts';
import { refreshTreeForPath } from './tree/folder-tree.ts';
import { guardWrittenItem } from './writing-guard.ts';

const LEFT_OUT_STAYS_MS = 10_000;

/**
 * True from before the first item until the last message is shown; the transfer screen reads it to
 * show that it is busy.
 */
export const transferBusy = createStore(false);

/**
 * The items go one by one, and a failure does not stop those after it. The count of successes and
 * the first failure then decide what is told, so the caller gets no error for an item that failed.
 */
export async function handleTransferItems(
  sourcePath: string,
  name: string,
  mode: TransferRequest['mode'],
  destWorkspaceSlug: string,
  sources: readonly TransferItem[] = [],
  destParentPath?: string,
): Promise<void> {
  // Without a list, the single path and name make a list of one.
  const items = sources.length > 0 ? sources : [{ path: sourcePath, name }];
  // One guarded item holds back the whole move before anything is sent. A copy leaves its source
  // in place and is not checked.
  if (mode === 'move' && items.some(({ path }) => guardWrittenItem(path))) return;
  const known = allWorkspaces.get().find(({ slug }) => slug === destWorkspaceSlug);
  const workspace = known ? shownWorkspaceName(known.name, t) : destWorkspaceSlug;
  let done = 0;
  let leftOut = 0;
  let firstFailure: unknown = null;
  transferBusy.set(true);
  try {
    for (const { path } of items) {
      try {
        leftOut += await transferOne(path, mode, destWorkspaceSlug, destParentPath);
        done++;
      } catch (failure) {
        // Only the first failure is kept, and tell uses it only when no item came through.
        firstFailure ??= failure;
      }
    }
    // With nothing done the overlay stays open; one success out of three is enough to close it.
    if (done > 0) {
      transferOverlay.close();
      void refreshTreeForPath(destWorkspaceSlug);
      if (mode === 'move') void refreshTreeForPath(sourcePath);
    }
    tell(done, items.length, mode, workspace, firstFailure);
    if (leftOut)
      showToast(t('transfer.leftOut', { count: leftOut }), { kind: 'info', durationMs: LEFT_OUT_STAYS_MS });
  } finally {
    transferBusy.set(false);
  }
}

/** Answers how many files and folders a copy had to leave out. What is moved comes whole. */
async function transferOne(
  sourcePath: string,
  mode: TransferRequest['mode'],
  destWorkspaceSlug: string,
  destParentPath?: string,
): Promise<number> {
  const wish = { sourcePath, destWorkspaceSlug, mode, acknowledged: true, destParentPath };
  // Only defined here: a copy sends it after the pending save, a move sends it from within
  // removing.
  const ask = (): Promise<{ destPath?: string; leftOut?: number } | null> =>
    apiFetch('POST', '/files/transfer-folder', wish, {
      credentials: 'include',
      noRetry: true,
      timeoutMs: FOLDERS_TAKE_MS,
    });
  if (mode === 'copy') {
    // The service copies what it has, so the last typed words must reach it first. If they cannot,
    // the throw counts as this item's failure and nothing is sent for it.
    if (!(await flushPendingSave({ of: sourcePath }))) throw new Error(t('save.wouldMissWords'));
    return (await ask())?.leftOut ?? 0;
  }
  await removing(sourcePath, async () => {
    const answer = await ask();
    // Should the answer name no place, it is put together here: 'ws/Plan.html' sent to 'team'
    // lands at 'team/Plan.html', or at 'team/Docs/Plan.html' when the parent is 'team/Docs'.
    // Drafts and ties follow only after the answer, since a failed request throws before them.
    const landed = answer?.destPath ?? `${destParentPath || destWorkspaceSlug}/${leafOf(sourcePath)}`;
    moveDrafts(sourcePath, landed);
    await moveTies(sourcePath, landed);
    return true;
  });
  return 0;
}

function tell(
  done: number,
  total: number,
  mode: TransferRequest['mode'],
  workspace: string,
  failure: unknown,
): void {
  // Three of three moved gives 'transfer.movedManyToast', one of one copied gives
  // 'transfer.copiedToast'. Two of three gives the partial message, which names the counts but no
  // reason.
  if (done === total) {
    const verb = mode === 'move' ? 'moved' : 'copied';
    const key = total > 1 ? `transfer.${verb}ManyToast` : `transfer.${verb}Toast`;
    showToast(t(key, { count: total, workspace }), { kind: 'success' });
  } else if (done > 0) {
    showToast(t('transfer.partial', { done, total }), { kind: 'error' });
  } else {
    showToast(refusalOf(failure, 'transfer.failed'), { kind: 'error', code: 'move_failed' });
  }
}
