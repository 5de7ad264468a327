/**
 * Puts the person's keys and the shell's commands in order. A browser hands a frame its keys before the messages that wait for it, and
 * on a busy computer even before the news that it has the keyboard. So whoever chooses a command of a menu and types on would write
 * first, and the command would act on that.
 *
 * When the keyboard comes back, the frame asks the shell for a sign. All that the shell had sent before has happened by the time that it
 * is here; until then keys are kept, and then typed where the person goes on writing.
 */
import { keyOf } from '#shared/frame/key-of.ts';
import { __EDITOR_MODE_DETECT__ } from '../frame/frame-state.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { isPressed } from './write-at.ts';

/** If the keyboard isn't here by then, it has gone somewhere else. */
const ARRIVES_WITHIN_MS = 2000;

/** A shell that is busy for longer isn't waited for. */
const ANSWERS_WITHIN_MS = 3000;

const WITHOUT_EFFECT = /^(?:Shift|Control|Alt|AltGraph|Meta|CapsLock)$/;

/** Must hear each key before those that act on it. `write` types words at the caret. */
export function installEarlyKeys(write: (text: string) => void): void {
  let early: KeyboardEvent[] = [];
  /** The person is busy in the shell, or has just been: it may have sent something along with the keyboard. */
  let isElsewhere = false;
  let asked = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const ask = () => {
    isElsewhere = true;
    clearTimeout(timer);
    timer = setTimeout(typeThem, ANSWERS_WITHIN_MS);
    asked++;
    postToHost('keyboard:here', asked);
  };
  const typeThem = () => {
    clearTimeout(timer);
    timer = undefined;
    // They wait for the keyboard itself.
    if (!hasKeys()) return;
    isElsewhere = false;
    for (const key of early.splice(0)) pressAgain(key, write);
  };
  onHostMessage('keyboard:yours', (answered) => answered === asked && typeThem());
  // Bars and menus leave the keyboard here, and what was pressed there is on its way.
  onHostMessage('shell:pressed', () => {
    isElsewhere = true;
  });
  addEventListener('blur', ({ target }) => {
    if (target === window) isElsewhere = true;
  });
  addEventListener('focus', ({ target }) => {
    if (target !== window) return;
    if (!timer) early = early.filter(({ timeStamp }) => performance.now() - timeStamp < ARRIVES_WITHIN_MS);
    // A press in the page says itself where the person goes on.
    if (isPressed && !early.length) isElsewhere = false;
    else ask();
  });
  // What was typed before it belongs where the person was until then.
  addEventListener('pointerdown', typeThem, true);
  addEventListener(
    'keydown',
    (event) => {
      if (!__EDITOR_MODE_DETECT__ || !event.isTrusted || !(isElsewhere || !hasKeys())) return;
      const key = keyOf(event);
      if (event.isComposing || WITHOUT_EFFECT.test(key ?? '')) return;
      // Only the browser can finish a letter that begins with a dead key, or in an input method.
      const isBegun = key === null || key === 'Dead';
      if (isBegun || (hasKeys() && !canBePressedAgain(event))) {
        typeThem();
        return;
      }
      event.preventDefault();
      event.stopImmediatePropagation();
      early.push(event);
      if (!timer && hasKeys()) ask();
    },
    true,
  );
}

/** Whether something in the page takes the keys. */
function hasKeys(): boolean {
  const { activeElement, body } = document;
  return document.hasFocus() || (activeElement !== null && activeElement !== body);
}

/** What the browser does with all others can't be done in its place. */
function canBePressedAgain(event: KeyboardEvent): boolean {
  if (isCommand(event) || isControl(document.activeElement)) return false;
  return event.key.length === 1 || event.key in EDITS || event.key in STEPS;
}

/** Its keys press it, send its form or choose something. */
function isControl(el: Element | null): boolean {
  return el instanceof HTMLElement && !el.isContentEditable && el.matches(CONTROLS);
}

const CONTROLS = 'a, audio, button, input, select, summary, textarea, video';

function isCommand(event: KeyboardEvent): boolean {
  return (event.ctrlKey || event.metaKey || event.altKey) && !event.getModifierState('AltGraph');
}

/** Offers the key to everybody who acts on keys; what nobody takes does what the browser would have done. */
function pressAgain(event: KeyboardEvent, write: (text: string) => void): void {
  const again = new KeyboardEvent('keydown', event);
  const isTaken = !(document.activeElement ?? document.body).dispatchEvent(again);
  const { activeElement: now, body } = document;
  const isField = now?.matches('input, textarea') === true;
  // Nothing is written in a game, or on a handle.
  const isText = !now || now === body || isField || (now as HTMLElement).isContentEditable;
  if (isTaken || isCommand(event) || !isText) return;
  if (event.key.length !== 1) actAsBrowser(event);
  else if (isField) document.execCommand('insertText', false, event.key);
  else write(event.key);
}

/** What a browser does with a key that writes nothing. */
export function actAsBrowser({ key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>): void {
  const edit = EDITS[key === 'Enter' && shiftKey ? 'Shift+Enter' : key];
  if (edit && isLetThrough(edit.inputType)) document.execCommand(edit.command);
  else if (key in STEPS) getSelection()?.modify(shiftKey ? 'extend' : 'move', ...STEPS[key]!);
}

/** The browser announces an edit, but not a command. While the person suggests, it is made from there. */
function isLetThrough(inputType: string): boolean {
  const { activeElement, body } = document;
  const text = activeElement && activeElement !== body ? activeElement : textEditing.editingElement();
  const announced = new InputEvent('beforeinput', { inputType, bubbles: true, cancelable: true });
  return text?.dispatchEvent(announced) !== false;
}

const EDITS: Readonly<Record<string, { inputType: string; command: string }>> = {
  Enter: { inputType: 'insertParagraph', command: 'insertParagraph' },
  'Shift+Enter': { inputType: 'insertLineBreak', command: 'insertLineBreak' },
  Backspace: { inputType: 'deleteContentBackward', command: 'delete' },
  Delete: { inputType: 'deleteContentForward', command: 'forwardDelete' },
};

const STEPS: Readonly<Record<string, [direction: string, by: string]>> = {
  ArrowLeft: ['left', 'character'],
  ArrowRight: ['right', 'character'],
  ArrowUp: ['backward', 'line'],
  ArrowDown: ['forward', 'line'],
  Home: ['backward', 'lineboundary'],
  End: ['forward', 'lineboundary'],
};
