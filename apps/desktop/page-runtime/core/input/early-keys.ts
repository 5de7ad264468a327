/**
 * Puts the person's keys and the shell's commands in order. A browser hands a frame its keys before the messages that wait for it, and
 * on a busy computer even before the news that it has the keyboard. So whoever chooses a command of a menu and types on would write
 * first, and the command would act on that.
 *
 * When the keyboard comes back, the frame asks the shell for a sign. All that the shell had sent before has happened by the time that it
 * is here; until then keys are kept, and then typed where the person goes on writing.
 */
import { commandLetter } from '#shared/frame/command-letter.ts';
import { pasteAgain, pastedBy } from '#shared/frame/dom/pasted-again.ts';
import { keyOf } from '#shared/frame/key-of.ts';
import type { Pasted } from '#shared/frame/pasted.ts';
import { namedKeyLetter } from '#shared/frame/typed-keys.ts';
import { __EDITOR_MODE_DETECT__ } from '../frame/frame-state.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { isPressed } from './write-at.ts';

/** If the keyboard isn't here by then, it has gone somewhere else. */
const ARRIVES_WITHIN_MS = 2000;

/** A shell that is busy for longer isn't waited for. */
export const ANSWERS_WITHIN_MS = 3000;

/** A page that never rests, as with a film, gets the keyboard all the same. */
const RESTS_WITHIN_MS = 500;

/** An idle page hears a key sooner. */
const LATE_MS = 10;

/** Nobody types, presses something and types on faster. */
const PRESS_TAKES_MS = 250;

const WITHOUT_EFFECT = /^(?:Shift|Control|Alt|AltGraph|Meta|CapsLock)$/;

let holds = 0;
let typeHeld = () => {};

/**
 * For a key that opens a field of the page: what is typed waits until the function is called that this answers, and is written there. If
 * the field fails to come, the person can soon type again all the same.
 */
export function keepKeys(): () => void {
  holds++;
  const letGo = () => {
    if (!timer) return;
    clearTimeout(timer);
    timer = undefined;
    holds--;
    typeHeld();
  };
  let timer: ReturnType<typeof setTimeout> | undefined = setTimeout(letGo, ARRIVES_WITHIN_MS);
  return letGo;
}

/**
 * For somebody who keeps all keys themself, because they are meant for the shell: until the function is called that this answers, none
 * waits here, where it would be the page's.
 */
export function leaveKeys(): () => void {
  left++;
  return () => void left--;
}

let left = 0;

/** Must hear each key before those that act on it. `write` types words at the caret. */
export function installEarlyKeys(write: (text: string) => void): void {
  let early: (KeyboardEvent | Pasted)[] = [];
  /** A busy page hears a key long after it was pressed, and right after it of the keyboard. */
  let keptAt = 0;
  /** The person is busy in the shell, or has just been: it may have sent something along with the keyboard. */
  let isElsewhere = false;
  let asked = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const ask = () => {
    isElsewhere = true;
    clearTimeout(timer);
    // Was it this page that was busy, all that the shell has sent meanwhile comes first.
    timer = setTimeout(() => {
      timer = setTimeout(typeThem);
    }, ANSWERS_WITHIN_MS);
    asked++;
    postToHost('keyboard:here', asked);
  };
  const typeThem = () => {
    clearTimeout(timer);
    timer = undefined;
    // They wait for the keyboard itself.
    if (holds || !hasKeys()) return;
    isElsewhere = false;
    while (early.length && !holds) {
      const press = early.shift()!;
      if (press instanceof KeyboardEvent) pressAgain(press, write);
      else if (!pasteAgain(placeOfKeys(), press)) writeThere(press.texts['text/plain'] ?? '', write);
    }
  };
  const keep = (event: Event, press: KeyboardEvent | Pasted) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    early.push(press);
    keptAt = performance.now();
    if (!holds && !timer && hasKeys()) ask();
  };
  typeHeld = () => {
    // Otherwise the shell's answer is still on its way.
    if (!timer) typeThem();
  };
  onHostMessage('keyboard:yours', (answered) => answered === asked && typeThem());
  /** The shell had the keyboard, and pressed here what the person typed. */
  let typedForAt = Number.NEGATIVE_INFINITY;
  onHostMessage('toolbar:action', ({ command }) => {
    if (command === 'pressKeys') typedForAt = performance.now();
  });
  onHostMessage('keyboard:offered', (offer) => {
    requestIdleCallback(() => postToHost('keyboard:wanted', offer), { timeout: RESTS_WITHIN_MS });
  });
  // Bars and menus leave the keyboard here, and what was pressed there is on its way.
  onHostMessage('shell:pressed', () => {
    isElsewhere = true;
  });
  addEventListener('blur', ({ target }) => {
    if (target === window) isElsewhere = true;
  });
  /** Whoever has asked for it may have written at once: all of that can still be on its way. */
  let isNew = true;
  addEventListener('focus', ({ target }) => {
    if (target !== window) return;
    if (!timer && performance.now() - keptAt > ARRIVES_WITHIN_MS) early = [];
    // A press in the page says itself where the person goes on, unless some letters that were typed before are still on their way.
    const isTypedFor = isNew || performance.now() - typedForAt < ARRIVES_WITHIN_MS;
    isNew = false;
    if (isPressed && !early.length && !isTypedFor) isElsewhere = false;
    else ask();
  });
  // What was typed before it belongs where the person was until then.
  addEventListener('pointerdown', typeThem, true);
  /** Only there can they press something of the shell by mouse. */
  let isPointerBeside = false;
  let lastKeyAt = 0;
  document.documentElement.addEventListener('mouseleave', () => {
    isPointerBeside = true;
  });
  document.documentElement.addEventListener('mouseenter', () => {
    isPointerBeside = false;
  });
  addEventListener(
    'keydown',
    (event) => {
      const { timeStamp, isTrusted } = event;
      // The page was busy: what was pressed there before this key may still wait, with the news of the press.
      const isLate = performance.now() - timeStamp > LATE_MS && timeStamp - lastKeyAt > PRESS_TAKES_MS;
      if (isTrusted) lastKeyAt = timeStamp;
      if (left) return;
      if (isTrusted && isPointerBeside && isLate) isElsewhere = true;
      if (!__EDITOR_MODE_DETECT__ || !event.isTrusted || !(holds || isElsewhere || !hasKeys())) return;
      const key = keyOf(event);
      if (event.isComposing || WITHOUT_EFFECT.test(key ?? '') || isPasteKey(event)) return;
      // Only the browser can finish a letter that begins with a dead key, or in an input method.
      const isBegun = key === null || key === 'Dead';
      if (isBegun || (!holds && hasKeys() && !canBePressedAgain(event))) {
        typeThem();
        return;
      }
      keep(event, event);
    },
    true,
  );
  // What a key begins goes on until it is let go of.
  addEventListener(
    'keyup',
    (event) => {
      const isOfEarly = early.some((press) => press instanceof KeyboardEvent && press.code === event.code);
      if (event.isTrusted && isOfEarly) keep(event, event);
    },
    true,
  );
  addEventListener(
    'paste',
    (event) => {
      const isEarly =
        __EDITOR_MODE_DETECT__ && event.isTrusted && !left && (holds > 0 || isElsewhere || !hasKeys());
      const { activeElement: place } = document;
      if (isEarly && (!isControl(place) || place!.matches(TEXT_FIELDS))) keep(event, pastedBy(event));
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
  const { activeElement: place } = document;
  if (place?.matches(TEXT_FIELDS)) return event.key.length === 1 && !isCommand(event);
  if (isControl(place) || event.key === 'Tab' || event.key === 'Escape') return false;
  return (event.key.length === 1 && !isCommand(event)) || namedKeyLetter(event) !== '';
}

/** The browser tells of the paste itself. */
function isPasteKey(event: KeyboardEvent): boolean {
  return isCommand(event) && !event.altKey && commandLetter(event) === 'v';
}

/** Its keys press it, send its form or choose something. */
function isControl(el: Element | null): boolean {
  return el instanceof HTMLElement && !el.isContentEditable && el.matches(CONTROLS);
}

const TEXT_FIELDS =
  'textarea, input:is(:not([type]), [type="text"], [type="search"], [type="url"], [type="email"], [type="tel"])';

const CONTROLS = 'a, audio, button, input, select, summary, textarea, video';

function isCommand(event: KeyboardEvent): boolean {
  return (event.ctrlKey || event.metaKey || event.altKey) && !event.getModifierState('AltGraph');
}

/** Offers the key to everybody who acts on keys; what nobody takes does what the browser would have done. */
function pressAgain(event: KeyboardEvent, write: (text: string) => void): void {
  const isTaken = !placeOfKeys().dispatchEvent(new KeyboardEvent(event.type, event));
  if (isTaken || event.type === 'keyup' || !isText()) return;
  if (event.key.length === 1 && !isCommand(event)) writeThere(event.key, write);
  else actAsBrowser(event);
}

function writeThere(text: string, write: (text: string) => void): void {
  if (!text || !isText()) return;
  if (isField(document.activeElement)) document.execCommand('insertText', false, text);
  else write(text);
}

function placeOfKeys(): Element {
  return document.activeElement ?? document.body;
}

/** Nothing is written in a game, or on a handle. */
function isText(): boolean {
  const place = placeOfKeys();
  return place === document.body || isField(place) || (place as HTMLElement).isContentEditable;
}

function isField(el: Element | null): boolean {
  return el?.matches('input, textarea') === true;
}

type Press = Pick<KeyboardEvent, 'key' | 'shiftKey' | 'ctrlKey' | 'metaKey'>;

/** What a browser does with a key that writes nothing. */
export function actAsBrowser({ key, shiftKey, ctrlKey, metaKey }: Press): void {
  const isFar = ctrlKey || metaKey;
  const edit = EDITS[key === 'Enter' && shiftKey ? 'Shift+Enter' : key];
  const selection = getSelection();
  if (edit) {
    const direction = key === 'Backspace' ? 'backward' : 'forward';
    if (isFar && key !== 'Enter' && selection?.isCollapsed)
      selection.modify('extend', direction, ctrlKey ? 'word' : 'lineboundary');
    if (isLetThrough(edit.inputType)) document.execCommand(edit.command);
  } else if (isFar && key === 'a') document.execCommand('selectAll');
  else if (key in STEPS) {
    const step = (isFar && (ctrlKey ? WORD_STEPS : LINE_STEPS)[key]) || STEPS[key]!;
    selection?.modify(shiftKey ? 'extend' : 'move', ...step);
  }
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

type Steps = Readonly<Record<string, [direction: string, by: string]>>;

const STEPS: Steps = {
  ArrowLeft: ['left', 'character'],
  ArrowRight: ['right', 'character'],
  ArrowUp: ['backward', 'line'],
  ArrowDown: ['forward', 'line'],
  Home: ['backward', 'lineboundary'],
  End: ['forward', 'lineboundary'],
};

/** With Control. */
const WORD_STEPS: Steps = {
  ArrowLeft: ['left', 'word'],
  ArrowRight: ['right', 'word'],
  ArrowUp: ['backward', 'paragraph'],
  ArrowDown: ['forward', 'paragraph'],
  Home: ['backward', 'documentboundary'],
  End: ['forward', 'documentboundary'],
};

/** With Command. */
const LINE_STEPS: Steps = {
  ArrowLeft: ['left', 'lineboundary'],
  ArrowRight: ['right', 'lineboundary'],
  ArrowUp: ['backward', 'documentboundary'],
  ArrowDown: ['forward', 'documentboundary'],
};
