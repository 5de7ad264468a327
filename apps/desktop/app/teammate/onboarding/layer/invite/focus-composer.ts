// Puts the caret where somebody is written to, as soon as their thread is on the screen and nothing lies over it.
import { isDialogOpen } from '../../../../core/kit/dialogs/keyboard-place.ts';

const TRIES = 60;
const TRY_MS = 75;
const AGAIN_MS = 250;

/** Gives up after some seconds: the person has gone elsewhere. */
export function focusComposer(threadKey: string, tries = TRIES): void {
  const thread = [...document.querySelectorAll<HTMLElement>('[data-testid="teammate-thread"]')].find(
    ({ dataset }) => dataset.thread === threadKey,
  );
  const field = thread?.querySelector<HTMLInputElement>('[data-testid="teammate-need"]');
  // Newcomers may still be asked for their name: what they type belongs there, however long it takes.
  const isCovered = isDialogOpen();
  if (isCovered || !field || field.disabled) {
    if (tries > 0) setTimeout(focusComposer, TRY_MS, threadKey, isCovered ? tries : tries - 1);
    return;
  }
  field.focus();
  // What closes meanwhile hands the keyboard to whoever had it before.
  setTimeout(() => {
    const isReady = field.isConnected && !field.disabled && !isDialogOpen();
    if (document.activeElement !== field && isReady) field.focus();
  }, AGAIN_MS);
}
