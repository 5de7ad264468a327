/**
 * Contents and the numbers in references follow the document. Whoever changes that brings them up to date: when all windows did so at once,
 * their words would be mixed. What is wrong for longer is put right by whoever sees it first.
 */
import { onHostMessage } from '../../core/frame/host-link.ts';

/** Whether what is changing in the page just now comes with a newer version of it, in which somebody else has written. */
export function comesFromOthers(): boolean {
  return isArriving && !isAlone;
}

/** Answers what has the look wait until the others have had their time. Every call starts the wait again. */
export function afterOthers(look: () => void): () => void {
  let waiting: ReturnType<typeof setTimeout> | undefined;
  return () => {
    clearTimeout(waiting);
    waiting = setTimeout(look, THEIRS_MS * (1 + Math.random()));
  };
}

export function watchOthers(): void {
  if (isWatching) return;
  isWatching = true;
  onHostMessage('collab:cursors', (others) => {
    isAlone = !others.length;
  });
  onHostMessage('set-content', () => {
    isArriving = true;
    queueMicrotask(() => {
      isArriving = false;
    });
  });
}

const THEIRS_MS = 2000;

let isWatching = false;
let isArriving = false;
/** Nobody else has the page open: what arrives was written by the shell, as Vyr does, and nobody else follows it. */
let isAlone = true;
