// What the person may do with the open page can change while it is open.
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { actOrTell } from '../../../core/service/use-action.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import type { WorkspaceRole } from '../../../core/workspace/active-workspace.ts';
import { draftDisplayName, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { pathByNow } from '../../../drive/files/path-by-now.ts';
import { accessibleShares } from '../../../drive/model/accessible-folders.ts';
import { followPath } from '../../files/follow-item.ts';
import { refreshWorkspaceTree } from '../../files/tree/folder-tree.ts';
import { showDrive } from '../../place/landing.ts';
import { setPlace } from '../../place/place.ts';
import { leaveWhenGone } from '../../workspaces/gone-workspace.ts';
import { followWorkspaces } from '../../workspaces/workspace-list.ts';
import { closeOpenFile } from '../close-page.ts';
import { isUnsaved, livePage } from '../live-page.ts';
import { mayEdit, openFile } from '../open-file.ts';
import { openProblem } from '../problem/open-problem.ts';
import { draftNow } from '../saving/autosave.ts';
import { runSave } from '../saving/run-save.ts';
import { followMovedPages } from './moved-pages.ts';
import { lastingPageId } from './page-identity.ts';

const log = createLogger('open-page');

/** Asks again for the person's role and rights on the open page. */
export async function refetchCurrentFilePermissions(): Promise<void> {
  const file = openFile.get();
  if (!file) return;
  const { filePath } = file;
  const isRefused = async (status: number | undefined) =>
    (status === 403 || status === 404) && !(await hasAnotherAddress(filePath));
  try {
    const answer = await window.veskarune.readFile(filePath);
    if (openFile.get()?.filePath !== filePath) return;
    if (answer.permissions || answer.effectiveRole) {
      takeRights((answer.permissions ?? {}) as Record<string, boolean>, answer.effectiveRole ?? null);
    } else if (!answer.success && (await isRefused(answer.status))) {
      await giveUpOpenFile(answer.status);
    }
  } catch (error) {
    const status = statusOf(error);
    if (await isRefused(status)) await giveUpOpenFile(status);
    else if (log.isEnabled('debug')) {
      log.debug('[access-revoked] open file re-read failed (transient) — ignoring', status);
    }
  }
}

/** The connection is back after a loss: whatever happened meanwhile is read again. */
export async function onReconnected(): Promise<void> {
  if (log.isEnabled('debug')) log.debug('[sync-reconnect] catch-up: refetch tree + permissions');
  // At the old address of its workspace, the open page would count as one that the person may not see any more.
  await followWorkspaces();
  refreshWorkspaceTree();
  await followMovedPages();
  if (openFile.get()) void refetchCurrentFilePermissions();
}

export function onAccessRevoked({ resourceKey }: { resourceKey: string }): void {
  if (resourceKey.replace(/^file:/, '') === openFile.get()?.filePath) leaveRevokedPage();
}

/** The person may not see the open page any more. What its file didn't take of their words can be a page of their own. */
function leaveRevokedPage(): void {
  const filePath = openFile.get()?.filePath;
  if (!filePath) return;
  void closeOpenFile({ discard: true }).then(() => {
    if (!openFile.get()) void showDrive('files');
  });
  const isKept = readDraft(filePath) !== null;
  showToast([t('sharing.accessRevokedWhileOpen'), ...(isKept ? [t('openProblem.kept')] : [])].join(' '), {
    kind: 'error',
    code: 'permission_denied',
    ...(isKept && {
      durationMs: KEPT_TOLD_MS,
      action: { label: t('openProblem.makeOfKept'), onClick: () => void makeOwnPageOf(filePath) },
    }),
  });
  // It may have been more than the page.
  void leaveWhenGone();
  void accessibleShares().refresh({ force: true });
}

async function makeOwnPageOf(filePath: string): Promise<void> {
  const { makeOwnPage } = await import('../saving/own-page.ts');
  const fileName = draftDisplayName(filePath);
  await actOrTell(
    'make an own page of a draft',
    () => makeOwnPage(filePath),
    t('save.restoreDraftFailed', { fileName }),
  );
}

/** Nobody expects it, and there is something to decide. */
const KEPT_TOLD_MS = 30_000;

/** A page that somebody has deleted meanwhile can't be shown. What was typed in it is offered in its place. */
async function giveUpOpenFile(status: number | undefined): Promise<void> {
  if (status === 403) return leaveRevokedPage();
  const file = openFile.get();
  demoteOpenFileToRevoked();
  if (status !== 404 || !file) return;
  await closeOpenFile({ discard: true });
  const { filePath, fileName } = file;
  if (!livePage()) openProblem.set({ kind: 'notfound', filePath, fileName });
}

/** The page can no longer be changed. What was typed last is kept on this device. */
export function demoteOpenFileToRevoked(): void {
  takeRights({}, 'VIEWER');
}

function takeRights(permissions: Record<string, boolean>, role: string | null): void {
  const effectiveRole = role as WorkspaceRole | null;
  const page = livePage();
  if (page) page.effectiveRole = effectiveRole;
  const before = openFile.get();
  if (!before) return;
  const file = { ...before, permissions, effectiveRole };
  // What the file doesn't take any more is kept here, and its person is told so beside the page.
  if (mayEdit(before) && !mayEdit(file)) draftNow();
  openFile.set(file);
  // They are asked for whenever the connection is back: whoever presents the page goes on with that.
  if (mayEdit(file) === mayEdit(before)) return;
  if (page && mayEdit(file) && isUnsaved(page)) void runSave(page);
  setPlace(
    mayEdit(file)
      ? { previewMode: false, fullscreenPreview: false, presentMode: false }
      : { previewMode: true },
  );
}

/**
 * A page that was renamed while this window was cut off, or whose workspace has just got another address, can't be had at its
 * old one, and is as much theirs as before.
 */
async function hasAnotherAddress(filePath: string): Promise<boolean> {
  const lastingId = lastingPageId() ?? undefined;
  await followWorkspaces();
  if (openFile.get()?.filePath !== filePath) return true;
  const now = await pathByNow({ filePath, lastingId });
  if (now && now !== filePath && openFile.get()?.filePath === filePath) followPath(filePath, now);
  return openFile.get()?.filePath !== filePath;
}
