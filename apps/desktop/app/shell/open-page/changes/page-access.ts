// What the person may do with the open page can change while it is open.
import { isInside } from '#shared/files/drive-path.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { inOrder } from '../../../core/service/in-order.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { actOrTell } from '../../../core/service/use-action.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { allWorkspaces, type WorkspaceRole } from '../../../core/workspace/active-workspace.ts';
import { draftDisplayName, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { pathByNow } from '../../../drive/files/path-by-now.ts';
import { accessibleShares } from '../../../drive/model/accessible-folders.ts';
import { followPath } from '../../files/follow-item.ts';
import { placesNow } from '../../files/moved-meanwhile.ts';
import { refreshWorkspaceTree } from '../../files/tree/folder-tree.ts';
import { showDrive } from '../../place/landing.ts';
import { place, setPlace } from '../../place/place.ts';
import { formerAddresses } from '../../workspaces/former-addresses.ts';
import { leaveWhenGone } from '../../workspaces/gone-workspace.ts';
import { followWorkspaces } from '../../workspaces/workspace-list.ts';
import { closeOpenFile } from '../close-page.ts';
import { readCommentsAgain } from '../comments/comment-widget.ts';
import { isUnsaved, type LivePage, livePage } from '../live-page.ts';
import { mayEdit, type OpenFile, openFile } from '../open-file.ts';
import { openingPath } from '../open-file-path.ts';
import { openProblem } from '../problem/open-problem.ts';
import { draftNow } from '../saving/autosave.ts';
import { afterLastWords } from '../saving/last-words.ts';
import { runSave } from '../saving/run-save.ts';
import { followMovedPages } from './moved-pages.ts';
import { lastingPageId } from './page-identity.ts';

const log = createLogger('open-page');
const beginReading = inOrder();

/** Asks again for the person's role and rights on the open page. */
export async function refetchCurrentFilePermissions(): Promise<void> {
  const file = openFile.get();
  if (!file) return;
  const { filePath } = file;
  const isNews = beginReading();
  const isRefused = async (status: number | undefined) =>
    (status === 403 || status === 404) && !(await hasAnotherAddress(filePath));
  try {
    const answer = await window.veskarune.readFile(filePath);
    if (openFile.get()?.filePath !== filePath || !isNews()) return;
    if (answer.permissions || answer.effectiveRole) {
      await takeRights((answer.permissions ?? {}) as Record<string, boolean>, answer.effectiveRole ?? null);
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
  void catchUpOnPage();
}

/** For what others have done to the open page or file while nobody told this window of it. */
export async function catchUpOnPage(): Promise<void> {
  const { viewedFile } = place.get();
  const now = viewedFile && (await placesNow([viewedFile]))[viewedFile];
  if (now && place.get().viewedFile === viewedFile) followPath(viewedFile, now);
  if (!openFile.get()) return;
  readCommentsAgain();
  await refetchCurrentFilePermissions();
}

export function onAccessRevoked({ resourceKey }: { resourceKey: string }): void {
  if (resourceKey.replace(/^file:/, '') === openFile.get()?.filePath) void leaveRevokedPage();
}

/** The person may not see the open page any more. What its file didn't take of their words can be a page of their own. */
async function leaveRevokedPage(): Promise<void> {
  const page = livePage();
  // The service may tell of it, and be asked, at the same time.
  if (!page || revoked.has(page)) return;
  revoked.add(page);
  const isNowhere = await afterLastWords(page, () => closeLost(page));
  const { filePath } = page;
  const isKept = readDraft(filePath) !== null;
  showToast([t('sharing.accessRevokedWhileOpen'), ...(isKept ? [t('openProblem.kept')] : [])].join(' '), {
    kind: 'error',
    code: 'permission_denied',
    ...(isKept && {
      durationMs: KEPT_TOLD_MS,
      action: { label: t('openProblem.makeOfKept'), onClick: () => void makeOwnPageOf(filePath) },
    }),
  });
  if (isNowhere) void showDrive('files');
  // It may have been more than the page.
  void leaveWhenGone();
  void accessibleShares().refresh({ force: true });
}

const revoked = new WeakSet<LivePage>();

/** True when the person has to be shown something else: they haven't gone elsewhere by themselves. */
async function closeLost(page: LivePage): Promise<boolean> {
  if (livePage() !== page) return false;
  await closeOpenFile({ discard: true });
  return !openingPath.get();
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
  const [page, file] = [livePage(), openFile.get()];
  await demoteOpenFileToRevoked();
  if (status !== 404 || !page || !file) return;
  const { filePath, fileName } = file;
  if (await closeLost(page)) openProblem.set({ kind: 'notfound', filePath, fileName });
}

/** The page can no longer be changed. What was typed last is kept on this device. */
export function demoteOpenFileToRevoked(): Promise<void> {
  return takeRights({}, 'VIEWER');
}

async function takeRights(permissions: Record<string, boolean>, role: string | null): Promise<void> {
  const rights = { permissions, effectiveRole: role as WorkspaceRole | null };
  newest = rights;
  const [page, file] = [livePage(), openFile.get()];
  const isLost = file && mayEdit(file) && !mayEdit({ ...file, ...rights });
  // What is being typed was begun with the right to write.
  await afterLastWords(isLost ? page : null, () => {
    if (livePage() === page && newest === rights) setRights(rights);
  });
}

type Rights = Pick<OpenFile, 'permissions' | 'effectiveRole'>;

/** Those that the service has told of last. */
let newest: Rights | null = null;

function setRights(rights: Rights): void {
  const page = livePage();
  if (page) page.effectiveRole = rights.effectiveRole;
  const before = openFile.get();
  if (!before) return;
  const file = { ...before, ...rights };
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
  // Who else follows its workspace may still be on the way.
  for (const { oldSlug, newSlug } of formerAddresses(allWorkspaces.get()))
    if (isInside(filePath, oldSlug)) followPath(oldSlug, newSlug);
  if (openFile.get()?.filePath !== filePath) return true;
  // It may have moved before it was looked up.
  const now = lastingId ? await pathByNow({ filePath, lastingId }) : (await placesNow([filePath]))[filePath];
  if (now && now !== filePath && openFile.get()?.filePath === filePath) followPath(filePath, now);
  return openFile.get()?.filePath !== filePath;
}
