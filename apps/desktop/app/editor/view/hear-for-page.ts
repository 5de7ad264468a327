// Somebody types for a page that doesn't have the keyboard: it is still on its way, or they are busy beside it. That ends as soon as they
// turn to something else, and what counts as such stands here.
import { isPressed } from '#shared/frame/shortcuts.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { arePagesCovered } from '../frame/page-cover.ts';
import { keepKeyboardHere } from './keyboard-return.ts';
import { copies, hearPresses, selectsAll } from './page-presses.ts';
import { isControl, isPressedBeside } from './pressed-beside.ts';

interface Hearer {
  /** As for `hearPresses`. */
  take: Parameters<typeof hearPresses>[0];
  /** The person has turned to something else, to which the key or press goes that says so. */
  leave(): void;
  /** The page holds words that they haven't seen. */
  isOld?: boolean;
  /** A dialog that is about to close takes no letters any more, and nobody turns to it. */
  closing?: Element | null;
}

export function hearForPage({ take, leave, isOld = false, closing }: Hearer, signal: AbortSignal): void {
  signal.addEventListener('abort', keepKeyboardHere());
  const hearMouse = ({ target, detail, defaultPrevented }: MouseEvent) => {
    // What keeps the keyboard where it is, as a tool bar does, has said so by now. And a page opens at the first press of a double click.
    const isTurnedTo = isControl(target) && !defaultPrevented && detail < 2;
    if (isTurnedTo && !closing?.contains(target as Element)) leave();
  };
  addEventListener('mousedown', hearMouse, { signal });
  const hearPressInPage = () => {
    const { activeElement: now } = document;
    if (!(now instanceof HTMLIFrameElement)) return;
    // A press can reach a page right before that is covered.
    if (arePagesCovered() || closing?.contains(now)) now.blur();
    else leave();
  };
  addEventListener('blur', hearPressInPage, { signal });
  hearPresses((press, event) => {
    // Whoever has pressed the name of the page, or words beside it, still writes in it, but replaces nothing there.
    const isForName = isPressedBeside() && (isOld || selectsAll(event));
    if (isForName || (isWritingElsewhere() && !closing?.isConnected)) leave();
    // To copy or to save opens nothing, and isn't the page's either.
    const isOthers = copies(event) || isPressed(event as KeyboardEvent, 'save');
    return !signal.aborted && !isOthers && take(press, event);
  }, signal);
}

export const isWritingElsewhere = (): boolean => isTextEntry(document.activeElement) || isDialogOpen();
