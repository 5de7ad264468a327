// An edit of an element that another run holds: the person gives it up, or it waits in line until that run has ended. Unless it
// starts, its request goes back to where it was typed.
import type { AiEditLock } from '#shared/frame/ai-edit.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { signOutBeganAt } from '../../../core/session/session.ts';
import { createStore } from '../../../core/store.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import type { ElementAiContext } from '../../../editor/frame/menu-actions.ts';
import { displayNameOf } from '../../files/item-name.ts';
import { pageViewer } from '../../open-page/page-viewer.ts';

export interface AiLockConflict {
  lockedBy: AiEditLock;
  requestedSelector: string;
  pendingPrompt: string;
  pendingContext: ElementAiContext;
  materialIds: string[];
  /** Nothing has come of it. */
  giveBack(): void;
  /** Until this is called, the window asks before it closes. */
  letWindowGo(): void;
}

export interface AiEditQueueItem extends Pick<AiLockConflict, 'materialIds' | 'giveBack' | 'letWindowGo'> {
  id: string;
  selector: string;
  prompt: string;
  context: ElementAiContext;
  /** The session that it waits for, which may hold an element around its own, or inside it. */
  behind: string;
}

/** Sends a request that has waited. It rejects when the run can't start. */
export type StartEdit = (
  prompt: string,
  context: ElementAiContext,
  materialIds: string[],
  giveBack: () => void,
) => Promise<void>;

export const START_AFTER_MS = 100;

export const aiLockConflict = createStore<AiLockConflict | null>(null);
/** In the order of arrival. */
export const aiEditQueue = createStore<readonly AiEditQueueItem[]>([]);

/** The run that was in the way has ended while the person was being asked. */
let isFreeAlready = false;
const starting = new Map<ReturnType<typeof setTimeout>, AiEditQueueItem>();

export function noteLockConflict(conflict: AiLockConflict): void {
  giveUpRefusedEdit();
  isFreeAlready = false;
  aiLockConflict.set(conflict);
}

export function giveUpRefusedEdit(): void {
  const conflict = aiLockConflict.get();
  if (!conflict) return;
  aiLockConflict.set(null);
  handBack(conflict);
}

export function queueRefusedEdit(startEdit: StartEdit): void {
  const conflict = aiLockConflict.get();
  if (!conflict) return;
  const { requestedSelector, pendingPrompt, pendingContext, lockedBy, ...kept } = conflict;
  const item = {
    ...kept,
    id: crypto.randomUUID(),
    selector: requestedSelector,
    prompt: pendingPrompt,
    context: pendingContext,
    behind: lockedBy.sessionId,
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

/** What waits belongs to one page, and is stopped with everything else. Answers how much there was. */
export function forgetWaitingEdits(): number {
  const waiting = [...starting.values(), ...aiEditQueue.get()];
  for (const timer of starting.keys()) clearTimeout(timer);
  starting.clear();
  aiEditQueue.set([]);
  giveUpRefusedEdit();
  for (const item of waiting) handBack(item);
  return waiting.length;
}

/** The person has left the page, or it begins afresh: nobody has stopped what waits there, so they are told. */
export function leaveWaitingEdits(filePath: string): void {
  const count = forgetWaitingEdits();
  if (count && !signOutBeganAt.get())
    showToast(t('aiStatus.notBegun', { name: displayNameOf(filePath) }), { kind: 'info' });
}

function handBack({ letWindowGo, giveBack }: Pick<AiLockConflict, 'letWindowGo' | 'giveBack'>): void {
  letWindowGo();
  giveBack();
}

function start(item: AiEditQueueItem, startEdit: StartEdit): void {
  const timer = setTimeout(() => {
    starting.delete(timer);
    if (!pageViewer.current) return handBack(item);
    item.letWindowGo();
    // A run that can't start has said why.
    startEdit(item.prompt, item.context, item.materialIds, item.giveBack).catch(item.giveBack);
  }, START_AFTER_MS);
  starting.set(timer, item);
}
