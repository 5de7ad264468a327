/**
 * A page that Vyr has changed as a whole is opened anew, in another frame. The person's steps go there by the shell, so that they can go on
 * back beyond that change.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { onHostMessage, postToHost, postToHostOr } from '../frame/host-link.ts';
import { layers } from './layers.ts';

/** `steps` answers the undo steps, oldest first. */
export function installCarriedSteps(steps: () => UndoEntry[]): void {
  onHostMessage('history:tell', () => {
    layers.besideTyping(() => {});
    // All of them mostly can, and those of a long book are heavy: they are copied once, by the message itself.
    postToHostOr(() => postToHost('history:steps', { steps: whatCanLeave(steps()) }), 'history:steps', {
      steps: steps(),
    });
  });
  onHostMessage('history:go-on', (earlier) => {
    if (!Array.isArray(earlier)) return;
    // The page can have been named or written otherwise since: each is taken back around what stands there.
    steps().unshift(...earlier.map((step) => ({ ...step, __rg: OVERTAKEN })));
  });
}

/** Older than any page of others: the step is replayed around what has been written since. */
export const OVERTAKEN = -1;

/** Some know their places by the very nodes of this page. What is older than such a step can't be reached without it. */
function whatCanLeave(steps: readonly UndoEntry[]): UndoEntry[] {
  const canLeave = (step: UndoEntry) => {
    try {
      return structuredClone(step) !== null;
    } catch {
      return false;
    }
  };
  return steps.slice(steps.findLastIndex((step) => !canLeave(step)) + 1);
}
