/**
 * What every gesture on a placed object does with its result: each change goes to the shell, and the person takes all of
 * them back in one step.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { commitMultiEdit } from '../../core/multi-selection/multi-edit.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';

/** Asked before a gesture begins. Says to the person why nothing moves. */
export function refusesGesture(...elements: readonly Element[]): boolean {
  if (blockedByReadOnly()) return true;
  if (!elements.some(isElementLockedByAI)) return false;
  showToast(tr('aiEdits.beingEdited'));
  return true;
}

/** Answers whether there was anything to record. */
export function recordGesture(
  steps: readonly UndoEntry[],
  label: string,
  touched: readonly Element[],
): boolean {
  if (!steps.length) return false;
  commitMultiEdit(steps, label, touched, []);
  return true;
}
