// What the service reports while a page is open: items renamed, made or deleted, answers, shares.
import { parentOf } from '#shared/files/drive-path.ts';
import type { ExternalChange } from '#shared/service/sync-events.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { SUBMISSION_NEW_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { refreshWorkspaces } from '../../../core/workspace/active-workspace.ts';
import { followTextFiles } from '../../../drive/viewer/text/open-texts.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { followPath, followRemoval } from '../../files/follow-item.ts';
import { refreshTreeForPath, refreshWorkspaceTree } from '../../files/tree/folder-tree.ts';
import { showMoved } from '../../files/tree/show-change.ts';
import { livePage } from '../live-page.ts';
import { followChangedFile } from './reload-page.ts';

export const SHARE_RECEIVED_EVENT = 'lx:share-received';

const log = createLogger('sync');

export function onExternalChange({ type, filePath, newPath }: ExternalChange): void {
  if (!filePath || (type === 'rename' && !newPath)) return;
  if (type === 'written') {
    followTextFiles(filePath);
    if (livePage()?.filePath === filePath) void followChangedFile();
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
