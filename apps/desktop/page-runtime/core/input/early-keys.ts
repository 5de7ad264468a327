/**
 * On a busy computer the first keys reach the frame before the news that it has the keyboard. Nothing is open for them yet, and the
 * browser would drop them: they are kept for that moment, and typed where the person goes on writing.
 */
import { keyOf } from '#shared/frame/key-of.ts';
import { __EDITOR_MODE_DETECT__ } from '../frame/frame-state.ts';

/** If the keyboard isn't here by then, it has gone somewhere else. */
const ARRIVES_WITHIN_MS = 2000;

/** They do nothing by themselves; a dead key begins a letter that only the browser can finish. */
const WITHOUT_EFFECT = /^(?:Shift|Control|Alt|AltGraph|Meta|CapsLock|Dead)$/;

/** Must hear each key before those that act on it. */
export function installEarlyKeys(): void {
  let early: KeyboardEvent[] = [];
  const typeThem = () => {
    const keys = early.filter(({ timeStamp }) => performance.now() - timeStamp < ARRIVES_WITHIN_MS);
    early = [];
    for (const key of keys) pressAgain(key);
  };
  addEventListener(
    'keydown',
    (event) => {
      const { activeElement } = document;
      const isTaken = document.hasFocus() || (activeElement !== null && activeElement !== document.body);
      if (!__EDITOR_MODE_DETECT__ || isTaken || !event.isTrusted) return;
      if (WITHOUT_EFFECT.test(keyOf(event) ?? 'Dead')) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // Added only now, it comes after all those that put the caret back.
      if (!early.length) addEventListener('focus', typeThem, { once: true });
      early.push(event);
    },
    true,
  );
}

/** Offers the key to everybody who acts on keys; what nobody takes does what the browser would have done. */
function pressAgain(event: KeyboardEvent): void {
  const again = new KeyboardEvent('keydown', event);
  const isTaken = !(document.activeElement ?? document.body).dispatchEvent(again);
  const isCommand = (event.ctrlKey || event.metaKey || event.altKey) && !event.getModifierState('AltGraph');
  if (isTaken || isCommand) return;
  if (event.key.length === 1) document.execCommand('insertText', false, event.key);
  else actAsBrowser(event);
}

/** What a browser does with a key that writes nothing. */
export function actAsBrowser({ key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>): void {
  if (key === 'Enter') document.execCommand(shiftKey ? 'insertLineBreak' : 'insertParagraph');
  else if (key === 'Backspace') document.execCommand('delete');
  else if (key === 'Delete') document.execCommand('forwardDelete');
  else if (key in STEPS) getSelection()?.modify(shiftKey ? 'extend' : 'move', ...STEPS[key]!);
}

const STEPS: Readonly<Record<string, [direction: string, by: string]>> = {
  ArrowLeft: ['left', 'character'],
  ArrowRight: ['right', 'character'],
  ArrowUp: ['backward', 'line'],
  ArrowDown: ['forward', 'line'],
  Home: ['backward', 'lineboundary'],
  End: ['forward', 'lineboundary'],
};
