// What the person may do with the open page can change while it is open.
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import type { WorkspaceRole } from '../../../core/workspace/active-workspace.ts';
import { pathByNow } from '../../../drive/files/path-by-now.ts';
import { followPath } from '../../files/follow-item.ts';
import { setPlace } from '../../place/place.ts';
import { followWorkspaces } from '../../workspaces/workspace-list.ts';
import { closeOpenFile } from '../close-page.ts';
import { isUnsaved, livePage } from '../live-page.ts';
import { mayEdit, openFile } from '../open-file.ts';
import { openProblem } from '../problem/open-problem.ts';
import { draftNow } from '../saving/autosave.ts';
import { runSave } from '../saving/run-save.ts';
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

/** A page that somebody has deleted meanwhile can't be shown. What was typed in it is offered in its place. */
async function giveUpOpenFile(status: number | undefined): Promise<void> {
  const file = openFile.get();
  demoteOpenFileToRevoked();
  if (status !== 404 || !file) return;
  await closeOpenFile({ discard: true });
  const { filePath, fileName } = file;
  if (!livePage()) openProblem.set({ kind: 'notfound', filePath, fileName });
}

/** The page stays in sight and can no longer be changed. What was typed last is kept on this device. */
export function demoteOpenFileToRevoked(): void {
  draftNow();
  takeRights({}, 'VIEWER');
}

function takeRights(permissions: Record<string, boolean>, role: string | null): void {
  const effectiveRole = role as WorkspaceRole | null;
  const page = livePage();
  if (page) page.effectiveRole = effectiveRole;
  const before = openFile.get();
  if (!before) return;
  const file = { ...before, permissions, effectiveRole };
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
