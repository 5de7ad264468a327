// Puts the caret where somebody is written to, as soon as their thread is on the screen.

const TRIES = 60;
const TRY_MS = 75;
const AGAIN_MS = 250;

/** Gives up after some seconds: the person has gone elsewhere. */
export function focusComposer(threadKey: string, tries = TRIES): void {
  const thread = [...document.querySelectorAll<HTMLElement>('[data-testid="teammate-thread"]')].find(
    ({ dataset }) => dataset.thread === threadKey,
  );
  const field = thread?.querySelector<HTMLInputElement>('[data-testid="teammate-need"]');
  if (!field || field.disabled) {
    if (tries > 0) setTimeout(focusComposer, TRY_MS, threadKey, tries - 1);
    return;
  }
  field.focus();
  // What closes meanwhile hands the keyboard to whoever had it before.
  setTimeout(() => {
    if (document.activeElement !== field && field.isConnected && !field.disabled) field.focus();
  }, AGAIN_MS);
}
