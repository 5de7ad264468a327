// Somebody writes in a field of the shell, presses a place in the page and types on. The browser goes on giving the keys to the field
// until the page has told it of the press, and a busy page does so late. Then it also tells the shell when it was pressed: what was
// typed since is taken out of the field again, and pressed in the page before all that is typed there.
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame } from '../frame/frame-target.ts';
import { isReturningKeyboard } from './keyboard-return.ts';
import { ESCAPE, pressInPage, pressOf } from './page-presses.ts';

/** A page can claim no more than was typed in this time. */
const MOST_MS = 2000;
/** If the page hasn't got the keyboard by then, it doesn't get it. */
const COMES_WITHIN_MS = 1000;
/** By so much the clocks of two frames differ, and nobody types and presses that fast. */
const CLOCKS_DIFFER_MS = 5;

/** `at` is when, by the page's own clock, and `ago` how long the press had waited when the page told of it. */
export interface PagePress {
  at: number;
  ago: number;
}

/** Works until `signal` is aborted. The function that it answers calls `done` once the page has been sent what is meant for it. */
export function followPagePresses(signal: AbortSignal): (pressed: PagePress, done: () => void) => void {
  let typed: Typed[] = [];
  /** The page has taken the keyboard itself, as it does when it is pressed. */
  let isTaken = false;
  let go = () => {};
  const note = (event: KeyboardEvent) => {
    typed = typed.filter((one) => event.timeStamp - one.event.timeStamp < MOST_MS);
    const one = event.isTrusted ? typedBy(event) : null;
    if (one) typed.push(one);
  };
  const noteTaken = ({ target }: Event) => {
    if (target !== window) return;
    isTaken = isInPage() && !isReturningKeyboard();
    go();
  };
  addEventListener('keydown', note, { capture: true, signal });
  addEventListener('blur', noteTaken, { capture: true, signal });

  return (pressed, done) => {
    go();
    const since = timeOfPress(pressed) - CLOCKS_DIFFER_MS;
    const timer = setTimeout(() => go(), COMES_WITHIN_MS);
    go = () => {
      clearTimeout(timer);
      go = () => {};
      const late = typed.filter(({ event }) => event.timeStamp > since && !event.defaultPrevented);
      if (isTaken && isInPage() && !isDialogOpen()) {
        typed = [];
        pressInPage(takeOut(late));
      }
      done();
    };
    // The last keys are still on their way here, or are here by now.
    if (isInPage()) go();
  };
}

interface Typed {
  event: KeyboardEvent;
  press: string;
  field: HTMLInputElement | HTMLTextAreaElement | null;
  /** What stood in the field before. */
  value: string;
}

const isInPage = () => editorFrame() !== null && document.activeElement === editorFrame();

/** The clocks of two frames can be apart by as long as the computer has slept since the first of them began. */
function timeOfPress({ at, ago }: PagePress): number {
  const now = performance.now();
  const latest = now - Math.max(0, ago);
  const byClock = at - performance.timeOrigin;
  return Math.max(now - MOST_MS, byClock < latest && latest - byClock < MOST_MS ? byClock : latest);
}

/** Null for what is nobody's, and for what has done something here that can't be taken back. */
function typedBy(event: KeyboardEvent): Typed | null {
  const press = pressOf(event);
  const { activeElement: place } = document;
  if (!press || press === '\t' || press === ESCAPE) return null;
  const isField = place instanceof HTMLInputElement || place instanceof HTMLTextAreaElement;
  if (isField && isTextEntry(place)) {
    const isKept = place.type === 'password' || (press === '\n' && place instanceof HTMLInputElement);
    return isKept ? null : { event, press, field: place, value: place.value };
  }
  const isUsed = isTextEntry(place) || (place !== document.body && /^[\n ]$/.test(press));
  return isUsed ? null : { event, press, field: null, value: '' };
}

function takeOut(typed: readonly Typed[]): string[] {
  const before = new Map(typed.toReversed().map(({ field, value }) => [field, value]));
  for (const [field, value] of before) {
    if (!field?.isConnected || field.value === value) continue;
    const { prototype } = field instanceof HTMLInputElement ? HTMLInputElement : HTMLTextAreaElement;
    // Whoever draws the field hears of a value only if it wasn't set by the element's own name for it.
    Object.getOwnPropertyDescriptor(prototype, 'value')!.set!.call(field, value);
    field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'historyUndo' }));
  }
  return typed.map(({ press }) => press);
}
