// Enter in a search leads somewhere: to a command in the page, into a dialog, to another page. What is typed after it is meant for
// that, also while it is on its way.
import { pasteAgain } from '#shared/frame/dom/pasted-again.ts';
import { pressesOf, type TypedPress } from '#shared/frame/typed-keys.ts';
import { comingScreens } from '../../core/host/lazy-named.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame } from '../frame/frame-target.ts';
import { afterTypedAhead, keepKeyboardHere, keyboardKeepers, returnKeyboard } from './keyboard-return.ts';
import { hearPresses, type Press, pressInPage } from './page-presses.ts';
import { typeInPage } from './type-in-page.ts';

/** Nobody types longer for something that they don't see. */
const COMES_WITHIN_MS = 3000;
/** By then a dialog has the keyboard. */
const TAKES_KEYBOARD_MS = 300;

/** Does what the Enter is for, once all letters are here that were typed before it. `presses` follow it already. */
export function pressEnter(act: () => void, presses: Press[] = []): void {
  const stop = new AbortController();
  const letGo = keepKeyboardHere();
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
  const forget = afterTypedAhead(
    () => {
      isDone = true;
      const before = new Set(comingScreens);
      isActing = true;
      try {
        act();
      } finally {
        isActing = false;
        void whatCameSince(before).then(typeThere);
      }
    },
    // The field that goes has the keyboard until then.
    () => setTimeout(typeThere),
  );
  hearPresses(
    (press, event) => {
      // Escape leaves the search, with its Enter.
      if (!isDone && event instanceof KeyboardEvent && event.key === 'Escape') {
        forget();
        end();
        return false;
      }
      if (press) presses.push(press);
      return press !== null;
    },
    stop.signal,
    // The Enter itself may be a press.
    () => !isActing,
  );
}

/** Settles when what the Enter has led to is there, and has the keyboard if it takes it. */
async function whatCameSince(before: ReadonlySet<Promise<void>>): Promise<void> {
  const until = performance.now() + COMES_WITHIN_MS;
  // What is here already is drawn at once.
  await Promise.resolve();
  for (;;) {
    if (isTextEntry(document.activeElement)) return;
    await pause(0);
    const isSomebodyElses = keyboardKeepers() > 1;
    const coming = [...comingScreens].filter((screen) => !before.has(screen));
    if (isSomebodyElses || !coming.length || performance.now() > until) break;
    await Promise.race([Promise.all(coming), pause(until - performance.now())]);
  }
  const takenBy = performance.now() + TAKES_KEYBOARD_MS;
  while (
    isDialogOpen() &&
    !document.activeElement?.closest('[aria-modal="true"]') &&
    performance.now() < takenBy
  )
    await pause(10);
}

const pause = (ms: number) => new Promise((go) => setTimeout(go, ms));

/** In the page, in a field, or where they wait for a page that is on its way. */
export function pressAtKeyboard(presses: readonly Press[]): void {
  const { activeElement: place, body } = document;
  const isInPage = place === editorFrame();
  if (keyboardKeepers()) pressAgain(presses);
  else if (isTextEntry(place)) pressInField(presses);
  // Nobody has seen the buttons of a dialog yet, and whoever has gone to another one stays there.
  else if (isDialogOpen() || !(isInPage || !place || place === body)) return;
  else if (isInPage) pressInPage(presses);
  else if (presses.length) typeInPage(presses);
  else returnKeyboard();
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

function pressInField(presses: readonly Press[]): void {
  for (const [at, press] of presses.entries()) {
    if (typeof press !== 'string') {
      writeInField(press.texts['text/plain']);
      continue;
    }
    const [line = '', ...more] = press.split('\n');
    for (const pressed of pressesOf(line)) {
      if (pressed.isWritten) writeInField(pressed.key);
      else if (!tell(pressed) && pressed.key === 'Backspace') document.execCommand('delete');
    }
    if (!more.length) continue;
    // The field's owner knows of its words by then.
    queueMicrotask(() => pressEnter(enterInField, [more.join('\n'), ...presses.slice(at + 1)]));
    return;
  }
}

/** To put in nothing would delete what is selected there. */
function writeInField(words: string | undefined): void {
  if (words) document.execCommand('insertText', false, words);
}

function enterInField(): void {
  const { activeElement: field } = document;
  if (tell(pressesOf('\n')[0]!)) return;
  if (field instanceof HTMLInputElement) field.form?.requestSubmit();
  else document.execCommand('insertText', false, '\n');
}
