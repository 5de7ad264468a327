// "/" and Ctrl+K lead to the search from anywhere on the screen. Its field comes a moment after the list: what is typed for it by then
// waits for it.
import { commandLetter } from '#shared/frame/command-letter.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';

/** Who has pressed the key and sees no field by then doesn't go on typing. */
const COMES_WITHIN_MS = 3000;

let early: { words: string; until: number } | null = null;

/** Calls `open` for each press of the key, and at once with what was typed for a search that wasn't here yet. */
export function installSearchKey(open: (words?: string) => void): () => void {
  const waiting = earlyWords();
  early = null;
  if (waiting !== null && !isDialogOpen()) open(waiting);
  const onKey = (event: KeyboardEvent): void => {
    if (!isSearchKey(event)) return;
    event.preventDefault();
    open();
  };
  window.addEventListener('keydown', onKey);
  return () => window.removeEventListener('keydown', onKey);
}

/** For as long as the search is on its way. */
export function keepSearchWords(): () => void {
  const onKey = (event: KeyboardEvent): void => {
    const words = earlyWords();
    const isLetter = event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey;
    if (words === null ? isSearchKey(event) : isLetter) {
      event.preventDefault();
      early = { words: words === null ? '' : words + event.key, until: performance.now() + COMES_WITHIN_MS };
    } else if (event.key !== 'Shift') early = null;
  };
  const forget = (): void => {
    early = null;
  };
  window.addEventListener('keydown', onKey, { capture: true });
  window.addEventListener('pointerdown', forget, { capture: true });
  return () => {
    window.removeEventListener('keydown', onKey, { capture: true });
    window.removeEventListener('pointerdown', forget, { capture: true });
  };
}

function earlyWords(): string | null {
  return early && performance.now() < early.until ? early.words : null;
}

function isSearchKey(event: KeyboardEvent): boolean {
  const target = event.target instanceof HTMLElement ? event.target : null;
  const isTyping = target?.isContentEditable || target?.matches('input, textarea, select');
  const withKey = event.ctrlKey !== event.metaKey;
  const isSlash = event.key === '/' && !event.ctrlKey && !event.metaKey && !isTyping;
  const isK = commandLetter(event) === 'k' && withKey && !event.shiftKey;
  return (isSlash || isK) && !event.altKey && !event.defaultPrevented && !isDialogOpen();
}
