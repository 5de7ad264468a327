// Tells support of what goes wrong in the open page.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import type { ClientErrorEntry } from '#shared/telemetry/client-errors.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { session } from '../../../core/session/session.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { reportPageError } from '../../../support/bugs/report-doors.ts';
import { openFile } from '../../open-page/open-file.ts';
import { digestOf } from './reported-errors.ts';

export function mayReportPage(): boolean {
  const { user } = session.get();
  return !isLocalContext() && user !== null && !user.isGuest && reportPageError.hasScreen();
}

export function reportPage(filePath: string): void {
  const folderPath = parentOf(filePath);
  const file = openFile.get();
  const workspace = activeWorkspace.get();
  if (!workspace || file?.filePath !== filePath) return;
  const mayGive = file.effectiveRole !== 'VIEWER' && file.permissions.share !== false;
  reportPageError.open({
    workspaceId: workspace.id,
    folderPath,
    folderName: leafOf(folderPath),
    pageAddress: location.href,
    consoleErrors: digestOf(filePath).map(lineOf),
    // What lies at the top of a workspace has no folder of its own.
    mayShare: mayGive && folderPath.includes('/'),
  });
}

function lineOf({ kind, message, source, line, count }: ClientErrorEntry): string {
  const place = source ? ` (${source}${line ? `:${line}` : ''})` : '';
  return `${kind}: ${message}${place}${count > 1 ? ` ×${count}` : ''}`;
}
