// Enter in a search leads somewhere: to a command in the page, into a dialog, to another page. And a key in the page may open a
// search. What is typed after it is meant for that, also while it is on its way.
import { flushSync } from 'react-dom';
import { pasteAgain } from '#shared/frame/dom/pasted-again.ts';
import { pressesOf, searchLetter, type TypedPress } from '#shared/frame/typed-keys.ts';
import { comingScreens } from '../../core/host/lazy-named.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { pause } from '../../core/pause.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame } from '../frame/frame-target.ts';
import { keepKeyboardHere, keyboardKeepers, returnKeyboard } from './keyboard-return.ts';
import { collectPresses, ESCAPE, hearPresses, type Press, pressInPage, singly } from './page-presses.ts';
import { afterTypedAhead, hearTypedAhead } from './typed-ahead.ts';

/** Nobody types longer for something that they don't see. */
const COMES_WITHIN_MS = 3000;
/** What was typed since isn't kept out of sight for longer. */
const TELLS_SOON_MS = 500;

/** Opens what a key in the page asks for. The page tells what was typed there until the keyboard had left it. */
export function openFromPage(open: () => void): void {
  // Whoever has turned to a field or a dialog since stays there.
  if (isTextEntry(document.activeElement) || isDialogOpen()) return;
  const presses: Press[] = [];
  const soon = Promise.withResolvers<void>();
  if (document.activeElement === editorFrame()) editorFrame()?.blur();
  let place: Element | null = null;
  const written = openSearch(open, presses, soon.promise);
  written.addEventListener('abort', () => {
    place = document.activeElement;
  });
  setTimeout(soon.resolve, TELLS_SOON_MS);
  hearTypedAhead((typed) => {
    if (!written.aborted) presses.unshift(typed);
    else if (place === document.activeElement) putInFront(typed);
    soon.resolve();
  });
}

/** Should it not come in time, what was typed for it is no text of the page. */
export function openSearch(open: () => void, presses: Press[] = [], more?: Promise<void>): AbortSignal {
  const written = typeWhereItLeads(() => flushSync(open), presses, more);
  written.addEventListener('abort', () => {
    const isHere = isTextEntry(document.activeElement) || isDialogOpen();
    if (comingScreens.size > 0 && !isHere) presses.length = 0;
  });
  return written;
}

/** A busy page tells late what was typed first. */
function putInFront(typed: string): void {
  const { activeElement: field } = document;
  if (!typed || !(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return;
  if (typed === ESCAPE) {
    // Who has left a search before it was there is writing in the page by now.
    collectPresses(field.value, (presses) => {
      pressAgain([ESCAPE]);
      pressInPage(presses);
    });
    return;
  }
  const isReplaced = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  if (!isReplaced) field.setSelectionRange(0, 0);
  writeInField(typed);
  field.setSelectionRange(field.value.length, field.value.length);
}

/**
 * Chooses what is found, once all letters are here that were typed before the Enter. `found` says when there is something to choose
 * from. Should that not come in time, the field has what was typed since.
 */
export function chooseByEnter(choose: () => void, found?: Promise<boolean>): void {
  typeWhereItLeads(choose, [], undefined, found ? afterFound(found) : afterTypedAhead);
}

function afterFound(found: Promise<boolean>): typeof afterTypedAhead {
  return (act, drop) => {
    let isWanted = true;
    let forget = () => {
      isWanted = false;
    };
    void Promise.race([found, pause(COMES_WITHIN_MS)]).then((isFound) => {
      if (isWanted && isFound) forget = afterTypedAhead(() => flushSync(act), drop);
      else if (isWanted) drop();
    });
    return () => forget();
  };
}

/**
 * Does what a key is for; what is typed after it is written where that leads. `presses` follow it already, and `more` settles when all of
 * them are known. The signal that this answers is aborted right before they are written, or when they are given up.
 */
export function typeWhereItLeads(
  act: () => void,
  presses: Press[] = [],
  more?: Promise<void>,
  when: typeof afterTypedAhead = atOnce,
): AbortSignal {
  const stop = new AbortController();
  const letGo = keepKeyboardHere();
  const keepers = keyboardKeepers();
  const end = () => {
    stop.abort();
    letGo();
  };
  let isDone = false;
  let isActing = false;
  const typeThere = () => {
    if (stop.signal.aborted) return;
    end();
    pressAtKeyboard(presses);
  };
  const forget = when(
    () => {
      isDone = true;
      const before = new Set(comingScreens);
      const from = document.activeElement;
      isActing = true;
      try {
        act();
      } finally {
        isActing = false;
        void Promise.all([whatCameSince(before, from, keepers), more]).then(typeThere);
      }
    },
    // The field that goes has the keyboard until then.
    () => setTimeout(typeThere),
  );
  hearPresses(
    (press, event) => {
      const isInDialog = isDialogOpen() && !isTextEntry(document.activeElement);
      // Escape leaves the search, with its Enter, and closes what takes no letters.
      if ((!isDone || isInDialog) && event instanceof KeyboardEvent && event.key === 'Escape') {
        forget();
        end();
        return false;
      }
      // Another search is opened where this has led, once that has what was typed for it.
      const kept = (event instanceof KeyboardEvent && searchLetter(event)) || press;
      if (kept) presses.push(kept);
      return kept !== null;
    },
    stop.signal,
    // The key itself may be a press.
    () => !isActing,
  );
  return stop.signal;
}

function atOnce(act: () => void): () => void {
  act();
  return () => {};
}

/** Settles when what the Enter has led to is there, and has the keyboard if it takes it. */
async function whatCameSince(
  before: ReadonlySet<Promise<void>>,
  from: Element | null,
  keepers: number,
): Promise<void> {
  const until = performance.now() + COMES_WITHIN_MS;
  // What is here already is drawn at once.
  await Promise.resolve();
  for (;;) {
    const { activeElement: now } = document;
    if (now !== from && isTextEntry(now)) return;
    const isSomebodyElses = keyboardKeepers() > keepers;
    const coming = [...comingScreens].filter((screen) => !before.has(screen));
    if (isSomebodyElses || !coming.length || performance.now() > until) break;
    await Promise.race([Promise.all(coming), pause(until - performance.now())]);
    // It is drawn by then, and may have a screen in it that is on its way.
    await pause(0);
  }
  while (isDialogOpen() && !document.activeElement?.closest('[aria-modal="true"]') && performance.now() < until)
    await pause(10);
}

/** In the page, in a field, or where they wait for a page that is on its way. */
export function pressAtKeyboard(presses: readonly Press[]): void {
  const { activeElement: place, body } = document;
  const isInPage = place === editorFrame();
  const isNobodys = !place || place === body;
  const steps = singly(presses);
  // It closes a dialog or a panel also when that has no field.
  const isClosed = steps[0] === ESCAPE && !isInPage && (isDialogOpen() || !isNobodys);
  if (keyboardKeepers()) pressAgain(steps);
  else if (isTextEntry(place) || isClosed) pressInField(steps);
  // Nobody has seen the buttons of a dialog yet, and whoever has gone to another one stays there.
  else if (isDialogOpen() || !(isInPage || isNobodys)) return;
  else {
    // What was put in there, or was left, takes them once the page has the keyboard.
    if (!isInPage) returnKeyboard();
    const next = steps.findIndex((step) => leadsOn(step));
    pressInPage(next < 0 ? steps : steps.slice(0, next));
    if (next >= 0) goOn(steps.slice(next));
  }
}

/** Whether what follows is meant for where this leads. From a field, Enter and Escape lead elsewhere as well. */
function leadsOn(step: Press, isInField = false): boolean {
  if (typeof step !== 'string') return false;
  return pressesOf(step).some(
    (press) => searchLetter({ code: '', ...press }) || (isInField && /^(?:Enter|Escape)$/.test(press.key)),
  );
}

/** Those behind the first step are taken where that leads. */
function goOn([first, ...steps]: Press[]): void {
  if (document.activeElement === editorFrame()) editorFrame()?.blur();
  const [press] = pressesOf(String(first));
  typeWhereItLeads(() => flushSync(() => tell(press!) || (press!.key === 'Enter' && enterInField())), steps);
}

function pressAgain(presses: readonly Press[]): void {
  for (const press of presses) {
    if (typeof press !== 'string') pasteAgain(document.body, press);
    else for (const pressed of pressesOf(press)) tell(pressed);
  }
}

/** Answers whether somebody has acted on it. */
function tell({ isWritten, ...press }: TypedPress): boolean {
  const event = new KeyboardEvent('keydown', { ...press, bubbles: true, cancelable: true });
  return !(document.activeElement ?? document.body).dispatchEvent(event);
}

function pressInField(steps: readonly Press[]): void {
  for (const [at, step] of steps.entries()) {
    if (leadsOn(step, true)) {
      // The field's owner knows of its words by then.
      queueMicrotask(() => goOn(steps.slice(at)));
      return;
    }
    if (typeof step !== 'string') writeInField(step.texts['text/plain']);
    else
      for (const pressed of pressesOf(step)) {
        if (pressed.isWritten) writeInField(pressed.key);
        else if (!tell(pressed) && pressed.key === 'Backspace') document.execCommand('delete');
      }
  }
}

/** To put in nothing would delete what is selected there. */
function writeInField(words: string | undefined): void {
  if (words) document.execCommand('insertText', false, words);
}

function enterInField(): void {
  const { activeElement: field } = document;
  if (field instanceof HTMLInputElement) field.form?.requestSubmit();
  else writeInField('\n');
}
