/**
 * A key has opened a search or a list of the shell, which takes a moment to have the keyboard. What the person types until then
 * is meant for it: the letters are kept out of the page and follow with the keyboard. After Escape, which closes it again, they
 * are the page's.
 */
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import { postToHost } from '../core/frame/host-link.ts';
import { leaveKeys } from '../core/input/early-keys.ts';

/** Nothing has taken the keyboard by then: the letters belong to the page after all. */
const OPENS_WITHIN_MS = 2000;

/** Asks the shell for something with a field to type in. */
export function openWithKeys(asked: DocUiMessage): void {
  postToHost('doc:ui', { ...asked, keysFollow: true });
  keepTypedAhead();
}

export function keepTypedAhead(): void {
  let letters = '';
  let isLeft = false;
  const stop = new AbortController();
  const { signal } = stop;
  signal.addEventListener('abort', leaveKeys());
  window.addEventListener(
    'keydown',
    (event) => {
      if (isLeft || event.ctrlKey || event.metaKey || event.altKey || event.isComposing) return;
      if (event.key === 'Escape') isLeft = true;
      else if (event.key === 'Backspace') letters = letters.slice(0, -1);
      else if (event.key.length === 1) letters += event.key;
      else if (event.key !== 'Enter') return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true, signal },
  );
  window.addEventListener(
    'paste',
    (event) => {
      if (isLeft) return;
      letters += event.clipboardData?.getData('text/plain').replace(/\s+/g, ' ').trim() ?? '';
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true, signal },
  );
  window.addEventListener(
    'blur',
    () => {
      stop.abort();
      // Also when it is nothing: the shell waits for it before it takes an Enter.
      handOver(isLeft ? '' : letters, isLeft);
    },
    { signal },
  );
  const timer = setTimeout(() => {
    stop.abort();
    if (letters && !isLeft) document.execCommand('insertText', false, letters);
  }, OPENS_WITHIN_MS);
  signal.addEventListener('abort', () => clearTimeout(timer));
}

/**
 * A busy page hears only afterwards that the shell had the keyboard, and has given it back: what was typed since then is the
 * page's.
 */
function handOver(letters: string, isLeft: boolean): void {
  const stop = new AbortController();
  addEventListener(
    'focus',
    () => {
      stop.abort();
      if (letters) document.execCommand('insertText', false, letters);
    },
    { signal: stop.signal },
  );
  setTimeout(() => {
    if (stop.signal.aborted) return;
    stop.abort();
    postToHost('doc:typed-ahead', isLeft ? { letters, isLeft } : { letters });
  });
}
