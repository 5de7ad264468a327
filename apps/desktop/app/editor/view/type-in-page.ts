// Somebody types beside the page and means the text that is open in it.
import { pageCommandLetter } from '#shared/frame/typed-keys.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame, toEditorFrame } from '../frame/frame-target.ts';
import { onFrameReport } from '../reports/frame-reports.ts';
import { keepKeyboardHere, returnKeyboard } from './keyboard-return.ts';
import {
  copies,
  hearPresses,
  isCommand,
  letterOf,
  PAUSE_MS,
  type Press,
  pressInPage,
  selectsAll,
  usesInputMethod,
} from './page-presses.ts';
import { hearPressesBeside, isNobodys, isPressedBeside } from './pressed-beside.ts';

/** A page that doesn't answer gets the keyboard all the same. */
const ANSWERS_WITHIN_MS = 10_000;

let lastOffer = 0;
let leave: ((isFollowed: boolean) => void) | null = null;

/**
 * These were pressed already; what follows is pressed there at once, after all that was sent to the page before. The keyboard itself
 * follows as soon as the person pauses and the page rests, not before `atLeastMs`. Who turns to something else meanwhile goes on there.
 *
 * Whoever presses the name of the page or an empty place beside it meanwhile can go on there, but until they do, the keyboard stays
 * here, and Ctrl+A ends this: they mean the name.
 */
export function typeInPage(
  presses: readonly Press[] = [],
  { atLeastMs = 0, giveKeyboard = returnKeyboard } = {},
): void {
  stopTypingInPage();
  // Whoever asks for it is led to the page, wherever they had pressed before. Only one that has just come is offered.
  if (giveKeyboard === returnKeyboard) hearPressesBeside();
  const since = performance.now();
  const pause = usesInputMethod() ? 0 : PAUSE_MS;
  const { activeElement: place } = document;
  const frame = editorFrame();
  const isBeside = () => pause > 0 && isPressedBeside();
  const isStillHere = () => {
    const { activeElement: now, body } = document;
    const isHere = !now || now === place || now === body || now === frame || (isBeside() && isNobodys(now));
    return isHere && editorFrame() === frame && !isTextEntry(now) && !isDialogOpen();
  };
  const stop = new AbortController();
  const letGo = keepKeyboardHere();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let offer = 0;
  let wasBeside = false;
  const endHearing = onFrameReport('keyboard:wanted', (answered) => answered === offer && end(true));
  const end = (isFollowed: boolean) => {
    clearTimeout(timer);
    if (isFollowed && isBeside()) return;
    stop.abort();
    endHearing();
    letGo();
    leave = null;
    if (isFollowed && isStillHere()) giveKeyboard();
  };
  // A letter that is pressed while the keyboard goes to a busy page is lost.
  const offerKeyboard = () => {
    offer = ++lastOffer;
    // First, since an answer ends this.
    timer = setTimeout(end, ANSWERS_WITHIN_MS, true);
    toEditorFrame('keyboard:offered', offer);
  };
  const press = (more: readonly Press[]) => {
    pressInPage(more);
    offer = 0;
    clearTimeout(timer);
    if (isBeside()) return;
    const rest = Math.max(pause, since + atLeastMs - performance.now());
    timer = pause ? setTimeout(offerKeyboard, rest) : setTimeout(end, rest, true);
  };
  // Whoever presses in the page goes on there.
  addEventListener(
    'blur',
    ({ target }) => target === window && document.activeElement === editorFrame() && end(false),
    { signal: stop.signal },
  );
  // Whoever has pressed beside it and then presses something else can be led back. By then, that has the keyboard if it takes it.
  addEventListener('mousedown', () => setTimeout(() => leave === end && press([])), {
    capture: true,
    signal: stop.signal,
  });
  leave = end;
  press(presses);
  hearPresses(
    (pressed, event) => {
      // What is selected there is copied there, and is often meant for the page.
      if (isBeside() && copies(event)) return false;
      const isLetter = event instanceof KeyboardEvent && letterOf(event) !== '';
      // Also right after a first letter, which hasn't shown anywhere yet.
      if ((isBeside() || wasBeside) && selectsAll(event)) {
        end(false);
        return false;
      }
      if (isLetter) wasBeside = isBeside();
      if (isBeside() && (isLetter || isCommand(event) || event instanceof ClipboardEvent)) goOnInPage();
      if (pressed !== null) press([pressed]);
      if (pressed !== null || !isCommand(event)) return pressed !== null;
      // What follows it is meant for what it opens.
      const command = event instanceof KeyboardEvent ? pageCommandLetter(event) : '';
      pressInPage([command]);
      end(true);
      return command !== '';
    },
    stop.signal,
    () => {
      if (!isStillHere()) end(false);
      return leave !== null;
    },
  );
}

/** Who goes on after a press beside the page means the page, and has the keyboard there at the next pause. */
function goOnInPage(): void {
  const { activeElement: now } = document;
  if (now instanceof HTMLElement && isNobodys(now)) now.blur();
  hearPressesBeside();
}

/** Whether the keyboard is still here. */
export function isTypingInPage(): boolean {
  return leave !== null;
}

/** The page doesn't get the keyboard. */
export function stopTypingInPage(): void {
  leave?.(false);
}
