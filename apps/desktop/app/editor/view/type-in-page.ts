// Somebody types beside the page and means the text that is open in it.
import { pageCommandLetter } from '#shared/frame/typed-keys.ts';
import { editorFrame, toEditorFrame } from '../frame/frame-target.ts';
import { onFrameReport } from '../reports/frame-reports.ts';
import { hearForPage, isWritingElsewhere } from './hear-for-page.ts';
import { returnKeyboard } from './keyboard-return.ts';
import { isCommand, letterOf, PAUSE_MS, type Press, pressInPage, usesInputMethod } from './page-presses.ts';
import { hearPressesBeside, isPressedBeside, writeOnBeside } from './pressed-beside.ts';

/** Whoever has typed much that the page doesn't take sees it by then, and stops. */
const NOTICED_MS = 600;
/** A page that doesn't answer gets the keyboard all the same. */
const ANSWERS_WITHIN_MS = 10_000;

let lastOffer = 0;
let leave: ((isFollowed: boolean) => void) | null = null;

/**
 * These were pressed already; what follows is pressed there at once, after all that was sent to the page before. The keyboard itself
 * follows as soon as the person pauses and the page rests. Who turns to something else meanwhile goes on there. What isn't `isTaken` by
 * the page goes nowhere, so that no space or Enter among it presses a button.
 *
 * Whoever presses the name of the page or an empty place beside it meanwhile can go on there, but until they do, the keyboard stays
 * here, and Ctrl+A ends this: they mean the name.
 */
export function typeInPage(
  presses: readonly Press[] = [],
  { isTaken = true, giveKeyboard = returnKeyboard } = {},
): void {
  stopTypingInPage();
  // Whoever asks for it is led to the page, wherever they had pressed before. Only one that has just come is offered.
  if (giveKeyboard === returnKeyboard) hearPressesBeside();
  const pause = !isTaken ? NOTICED_MS : usesInputMethod() ? 0 : PAUSE_MS;
  const frame = editorFrame();
  const isBeside = () => pause > 0 && isPressedBeside();
  const stop = new AbortController();
  const { signal } = stop;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let offer = 0;
  const end = (isFollowed: boolean) => {
    clearTimeout(timer);
    if (isFollowed && isBeside()) return;
    stop.abort();
    leave = null;
    if (isFollowed && editorFrame() === frame && !isWritingElsewhere()) giveKeyboard();
  };
  signal.addEventListener(
    'abort',
    onFrameReport('keyboard:wanted', (answered) => answered === offer && end(true)),
  );
  // A letter that is pressed while the keyboard goes to a busy page is lost.
  const offerKeyboard = () => {
    offer = ++lastOffer;
    // First, since an answer ends this.
    timer = setTimeout(end, ANSWERS_WITHIN_MS, true);
    toEditorFrame('keyboard:offered', offer);
  };
  const press = (more: readonly Press[]) => {
    if (isTaken) pressInPage(more);
    offer = 0;
    clearTimeout(timer);
    if (isBeside()) return;
    timer = pause ? setTimeout(offerKeyboard, pause) : setTimeout(end, 0, true);
  };
  const take = (pressed: Press | null, event: Event) => {
    if (editorFrame() !== frame) {
      end(false);
      return false;
    }
    if (event instanceof KeyboardEvent && letterOf(event)) writeOnBeside();
    if (pressed !== null) press([pressed]);
    if (pressed !== null || !isCommand(event)) return pressed !== null;
    // What follows it is meant for what it opens.
    const command = pageCommandLetter(event as KeyboardEvent);
    pressInPage([command]);
    end(true);
    return command !== '';
  };
  leave = end;
  hearForPage({ take, leave: stopTypingInPage }, signal);
  // After a press beside it and one on nothing, they can be led back.
  addEventListener('mousedown', () => setTimeout(() => leave === end && press([])), { capture: true, signal });
  press(presses);
}

/** Whether the keyboard is still here. */
export function isTypingInPage(): boolean {
  return leave !== null;
}

/** The page doesn't get the keyboard. */
export function stopTypingInPage(): void {
  leave?.(false);
}
