// Where a deleted item lies in the trash, and the request that puts it back.
import { segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER, type TrashRestoreTarget } from '#shared/files/trash-wrapper.ts';
import type { DesktopBridge } from '#shared/shell/desktop-bridge.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { credentialHeaders } from '../../../core/service/api-client.ts';

const log = createLogger('trash');

/** As the answer to the delete says it. An answer about another workspace's trash is none. */
export function undoTargetFromResponse(itemPath: string, response: unknown): TrashRestoreTarget | null {
  const trashKey = (response as { trashKey?: unknown } | null)?.trashKey;
  if (typeof trashKey !== 'string' || !trashKey.includes(`/${TRASH_FOLDER}/`)) return null;
  const workspace = segmentsOf(itemPath)[0];
  if (!workspace || segmentsOf(trashKey)[0] !== workspace) return null;
  return { trashKey: tidyPath(trashKey), originalPath: tidyPath(itemPath) };
}

/** In the newest wrapper that the person's own deletes of this item made. The names are those of the trash's entries. */
export function newestWrapperTarget(
  itemPath: string,
  userId: string | null | undefined,
  trashEntryNames: readonly string[],
): TrashRestoreTarget | null {
  const [workspace, first, ...rest] = segmentsOf(itemPath);
  if (!workspace || !first || !userId) return null;
  const own = `u-${userId}-`;
  let newest = { name: '', stamp: -1 };
  for (const name of trashEntryNames) {
    const [, digits, item] = (name.startsWith(own) && /^(\d+)-(.+)$/s.exec(name.slice(own.length))) || [];
    if (item === first && Number(digits) > newest.stamp) newest = { name, stamp: Number(digits) };
  }
  if (!newest.name) return null;
  const trashKey = [workspace, TRASH_FOLDER, newest.name, ...rest].join('/');
  return { trashKey, originalPath: tidyPath(itemPath) };
}

export interface UndoOptions {
  userId: string | null | undefined;
  importFolder: DesktopBridge['importFolder'];
}

/** Looks into the trash when the answer doesn't tell. */
export async function resolveUndoTarget(
  itemPath: string,
  response: unknown,
  { userId, importFolder }: UndoOptions,
): Promise<TrashRestoreTarget | null> {
  const told = undoTargetFromResponse(itemPath, response);
  const workspace = segmentsOf(itemPath)[0];
  if (told || !workspace || !userId) return told;
  try {
    const { tree = [] } = await importFolder(`${workspace}/${TRASH_FOLDER}`);
    return newestWrapperTarget(
      itemPath,
      userId,
      tree.map(({ name }) => name),
    );
  } catch (error) {
    log.warn('[trash-undo] could not look in trash', String(error).slice(0, 120));
    return null;
  }
}

/** As far as the service tells it. */
export interface RestoreAnswer {
  ok: boolean;
  /** The path that the item had. The trash may have named only a folder around it. */
  itemPath?: string;
  restoredTo?: string;
}

/** Sent once: a second restore would find nothing to restore. */
export async function restoreFromTrash(target: TrashRestoreTarget): Promise<RestoreAnswer> {
  const { trashKey, originalPath } = target;
  try {
    const response = await fetch(`${apiBase()}/media/trash/restore`, {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify({ trashKey, originalPath }),
    });
    if (!response.ok) {
      log.warn('[trash-restore] refused', response.status);
      return { ok: false };
    }
    const { itemPath, restoredTo } = Object(await response.json().catch(() => null));
    return {
      ok: true,
      ...(typeof itemPath === 'string' && { itemPath }),
      ...(typeof restoredTo === 'string' && { restoredTo }),
    };
  } catch (error) {
    log.warn('[trash-restore] failed', String(error).slice(0, 120));
    return { ok: false };
  }
}
