// The message after a delete, with the way back while there is one.
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { resolveUndoTarget, restoreFromTrash } from './undo-target.ts';

export interface DeletedEntry {
  /** The path that the item had. */
  itemPath: string;
  /** What the delete answered. */
  response: unknown;
  name: string;
  /** False for an item that cannot come back. */
  undoable?: boolean;
  /** People could see something of it on the web. */
  wasOnWeb?: boolean;
}

export interface RestoredItem {
  /** The path that the item had. */
  itemPath: string;
  /** Another one, where something else lies there by now. */
  restoredTo: string;
  wasOnWeb?: boolean;
}

export interface TrashUndoDeps {
  userId: string | null | undefined;
  /** Called with all that came back. */
  afterRestore(items: RestoredItem[]): void;
  t: Translate;
}

export interface TrashUndo {
  offerUndo(entries: readonly DeletedEntry[]): void;
  undo(entries: readonly DeletedEntry[]): Promise<void>;
}

export const UNDO_TOAST_MS = 10_000;

const log = createLogger('trash');

export function createTrashUndo(depsNow: () => TrashUndoDeps): TrashUndo {
  function offerUndo(entries: readonly DeletedEntry[]): void {
    if (entries.length === 0) return;
    const { t } = depsNow();
    const canUndo = entries.every(({ undoable }) => undoable !== false);
    const message = about(entries, canUndo ? 'trash.moved' : 'trash.deleted', t);
    showToast(message, {
      kind: 'info',
      ...(canUndo
        ? {
            durationMs: UNDO_TOAST_MS,
            action: { label: t('trash.undo'), onClick: () => void undo(entries), isUndo: true },
          }
        : {}),
    });
  }

  async function undo(entries: readonly DeletedEntry[]): Promise<void> {
    const restored: RestoredItem[] = [];
    for (const { itemPath, response, wasOnWeb } of entries) {
      const { userId } = depsNow();
      const { importFolder } = window.veskarune;
      const target = await resolveUndoTarget(itemPath, response, { userId, importFolder });
      const answer = target && (await restoreFromTrash(target));
      if (answer?.ok) {
        restored.push({ itemPath, restoredTo: answer.restoredTo ?? itemPath, ...(wasOnWeb && { wasOnWeb }) });
      }
    }
    if (log.isEnabled('debug')) {
      log.debug('[trash-undo] done', { asked: entries.length, restored: restored.length });
    }
    const { afterRestore, t } = depsNow();
    if (restored.length > 0) afterRestore(restored);
    if (restored.length === entries.length) {
      showToast(about(entries, 'trash.restored', t), { kind: 'success' });
    } else {
      showToast(t('fileOps.restoreFailed'), { kind: 'error', code: 'restore_failed' });
    }
  }

  return { offerUndo, undo };
}

/** One item is named, several are counted. */
function about(entries: readonly DeletedEntry[], done: string, t: Translate): string {
  return entries.length === 1
    ? t(`${done}Toast`, { name: entries[0]!.name })
    : t(`${done}ManyToast`, { count: entries.length });
}
