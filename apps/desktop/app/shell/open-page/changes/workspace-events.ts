// What the service reports while a page is open: items renamed, made or deleted, answers, shares, access that ended.
import { parentOf } from '#shared/files/drive-path.ts';
import type { ExternalChange } from '#shared/service/sync-events.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { SUBMISSION_NEW_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import { refreshWorkspaces } from '../../../core/workspace/active-workspace.ts';
import { followTextFiles } from '../../../drive/viewer/text/open-texts.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { followPath, followRemoval } from '../../files/follow-item.ts';
import { refreshTreeForPath, refreshWorkspaceTree } from '../../files/tree/folder-tree.ts';
import { showMoved } from '../../files/tree/show-change.ts';
import { showDrive } from '../../place/landing.ts';
import { leaveWhenGone } from '../../workspaces/gone-workspace.ts';
import { followWorkspaces } from '../../workspaces/workspace-list.ts';
import { closeOpenFile } from '../close-page.ts';
import { openFile } from '../open-file.ts';
import { followMovedPages } from './moved-pages.ts';
import { refetchCurrentFilePermissions } from './page-access.ts';

export const SHARE_RECEIVED_EVENT = 'lx:share-received';

const log = createLogger('sync');

/** The connection is back after a loss: whatever happened meanwhile is read again. */
export async function onReconnected(): Promise<void> {
  if (log.isEnabled('debug')) log.debug('[sync-reconnect] catch-up: refetch tree + permissions');
  // At the old address of its workspace, the open page would count as one that the person may not see any more.
  await followWorkspaces();
  refreshWorkspaceTree();
  await followMovedPages();
  if (openFile.get()) void refetchCurrentFilePermissions();
}

export function onExternalChange({ type, filePath, newPath }: ExternalChange): void {
  if (!filePath || (type === 'rename' && !newPath)) return;
  if (type === 'written') {
    followTextFiles(filePath);
    return;
  }
  // A workspace has another address: its pages follow once the list says so.
  if (type === 'rename' && !filePath.includes('/')) {
    refreshWorkspaces();
    return;
  }
  if (type === 'rename') {
    followPath(filePath, newPath!);
    showMoved(filePath, newPath!);
  }
  refreshTreeForPath(newPath ? parentOf(newPath) : filePath);
  if (type === 'deleted') void followRemoval(filePath);
}

export function onSubmissionNew(submission: unknown): void {
  sendWindowEvent(SUBMISSION_NEW_EVENT, submission);
  toEditorFrame('submission:new', submission);
}

export function onShareReceived(share: { folderPath?: string; role?: string }): void {
  if (log.isEnabled('debug')) {
    log.debug('share:received → refreshing shared trees', share.folderPath, share.role);
  }
  // Somebody has let the person into a whole workspace: it is among theirs now.
  if (share.folderPath && !share.folderPath.includes('/')) refreshWorkspaces();
  else refreshWorkspaceTree();
  sendWindowEvent(SHARE_RECEIVED_EVENT);
}

export function onAccessRevoked({ resourceKey }: { resourceKey: string }): void {
  if (resourceKey.replace(/^file:/, '') !== openFile.get()?.filePath) return;
  void closeOpenFile({ discard: true }).then(() => {
    if (!openFile.get()) void showDrive('files');
  });
  showToast(translateStandalone('sharing.accessRevokedWhileOpen'), {
    kind: 'error',
    code: 'permission_denied',
  });
  // It may have been more than the page.
  void leaveWhenGone();
}
