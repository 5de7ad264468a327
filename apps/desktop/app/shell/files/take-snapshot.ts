// Keeps the folder in view as it is now, under a name. The versions are the service's.
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { ApiError, FOLDERS_TAKE_MS } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { isUnsaved, livePage, pagesIn } from '../open-page/live-page.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { isAiGenPlaceholder } from '../open-page/saving/generated-content.ts';
import { place } from '../place/place.ts';
import { refreshWorkspaceTree } from './tree/folder-tree.ts';

export interface SnapshotRequest {
  /** Without it, the folder in view. */
  folderPath?: string;
  onKept?(): void;
}

const snapshotOverlay = namedOverlay<SnapshotRequest>('createSnapshot');

const STAYS_MS = 6000;
const log = createLogger('snapshot');

/** What opens the dialog for a folder; none where the person may only read. */
export function snapshotDoor(folderPath: string): ((onKept: () => void) => void) | undefined {
  const workspace = activeWorkspace.get();
  if (!workspace || workspace.role === 'VIEWER' || !isInside(folderPath, workspace.slug)) return undefined;
  return (onKept) => snapshotOverlay.open({ folderPath, onKept });
}

/** True when the version is kept. */
export async function handleCreateSnapshot(name: string, folderPath = getSnapshotTarget()): Promise<boolean> {
  if (!folderPath) return false;
  const isWhole = await saveIn(folderPath);
  try {
    const options = { credentials: 'include', noRetry: true, timeoutMs: FOLDERS_TAKE_MS } as const;
    const body = { summary: name, label: name };
    await ask('POST /workspaces/_/folders/:folder/snapshots', { folder: folderPath }, { body, ...options });
    if (isWhole) showToast(t('snapshot.created', { name }), { kind: 'success' });
    else showToast(t('snapshot.createdWithout', { name }), { kind: 'warning', durationMs: STAYS_MS });
    refreshWorkspaceTree();
    return true;
  } catch (error) {
    showToast(failureText(error), { kind: 'error', durationMs: STAYS_MS });
    return false;
  }
}

/** The drive path of the folder in view: the open page's, the one shown in the drive, or the selected one. */
export function getSnapshotTarget(): string | null {
  const page = livePage()?.filePath;
  const { driveFolderPath, folderHubPath, selectedFolderPath } = place.get();
  return page ? parentOf(page) : (folderHubPath ?? driveFolderPath ?? selectedFolderPath);
}

/** False when the version will lack what was typed last. */
async function saveIn(folderPath: string): Promise<boolean> {
  const unfinished = pagesIn(folderPath).find((page) => isUnsaved(page) && isAiGenPlaceholder(page.text()));
  if (!unfinished) return flushPendingSave({ of: folderPath });
  log.warn('snapshot save refused: ai placeholder', unfinished.filePath);
  return true;
}

function failureText(error: unknown): string {
  if (!(error instanceof ApiError) || error.status === 0) {
    const said = error instanceof Error ? error.message : '';
    return t('snapshot.failed', { detail: said || t('snapshot.networkError') });
  }
  const { message, error: reason } = (error.data ?? {}) as { message?: string; error?: string };
  const detail = message || reason || `HTTP ${error.status}`;
  log.warn('create failed', error.status, detail.slice(0, 120));
  return error.status === 404 ? t('snapshot.failedNoFolder') : t('snapshot.failed', { detail });
}
