// An edit of an element that another run holds: the person gives it up, or it waits in line until that run has ended.
import type { AiEditLock } from '#shared/frame/ai-edit.ts';
import { createStore } from '../../../core/store.ts';
import type { ElementAiContext } from '../../../editor/frame/menu-actions.ts';
import { pageViewer } from '../../open-page/page-viewer.ts';

export interface AiLockConflict {
  lockedBy: AiEditLock;
  requestedSelector: string;
  pendingPrompt: string;
  pendingContext: ElementAiContext;
  materialIds: string[];
}

export interface AiEditQueueItem {
  id: string;
  selector: string;
  prompt: string;
  context: ElementAiContext;
  materialIds: string[];
  /** The session that it waits for, which may hold an element around its own, or inside it. */
  behind: string;
}

/** Sends a request that has waited. It rejects when the run can't start. */
export type StartEdit = (prompt: string, context: ElementAiContext, materialIds: string[]) => Promise<void>;

export const START_AFTER_MS = 100;

export const aiLockConflict = createStore<AiLockConflict | null>(null);
/** In the order of arrival. */
export const aiEditQueue = createStore<readonly AiEditQueueItem[]>([]);

/** The run that was in the way has ended while the person was being asked. */
let isFreeAlready = false;
const starting = new Set<ReturnType<typeof setTimeout>>();

export function noteLockConflict(conflict: AiLockConflict): void {
  isFreeAlready = false;
  aiLockConflict.set(conflict);
}

export function queueRefusedEdit(startEdit: StartEdit): void {
  const conflict = aiLockConflict.get();
  if (!conflict) return;
  const { requestedSelector: selector, pendingPrompt: prompt, pendingContext: context, materialIds } = conflict;
  const item = {
    id: crypto.randomUUID(),
    selector,
    prompt,
    context,
    materialIds,
    behind: conflict.lockedBy.sessionId,
  };
  aiLockConflict.set(null);
  if (isFreeAlready) start(item, startEdit);
  else aiEditQueue.update((queue) => [...queue, item]);
}

/** Of the edits that wait for one element, the oldest starts. */
export function onAILockReleased(selector: string, sessionId: string, startEdit: StartEdit): void {
  if (aiLockConflict.get()?.lockedBy.sessionId === sessionId) isFreeAlready = true;
  const freed = aiEditQueue.get().filter((item) => item.selector === selector || item.behind === sessionId);
  const next = freed.filter((item) => freed.find((other) => other.selector === item.selector) === item);
  if (next.length > 0) aiEditQueue.update((queue) => queue.filter((item) => !next.includes(item)));
  for (const item of next) start(item, startEdit);
}

/** What waits belongs to one page, and is stopped with everything else. */
export function forgetWaitingEdits(): void {
  for (const timer of starting) clearTimeout(timer);
  starting.clear();
  aiLockConflict.set(null);
  aiEditQueue.set([]);
}

function start({ prompt, context, materialIds }: AiEditQueueItem, startEdit: StartEdit): void {
  const timer = setTimeout(() => {
    starting.delete(timer);
    // A run that can't start has said why.
    if (pageViewer.current) startEdit(prompt, context, materialIds).catch(() => {});
  }, START_AFTER_MS);
  starting.add(timer);
}
