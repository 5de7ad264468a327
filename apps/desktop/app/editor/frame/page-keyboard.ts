// A page's own scripts can say what the runtime says, and take the keyboard whenever they like. A dialog takes it back
// (`core/kit/dialogs`); a page that goes on all the same isn't drawn until the dialog closes, and one that even then gets at the
// keys is gone so long. And only when the keyboard has just left the page has something been typed ahead: otherwise any page
// could write and read in the fields around it.
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { createLogger } from '../../core/log/logger.ts';
import { isReturningKeyboard } from '../view/keyboard-return.ts';

export interface PageKeyboard {
  /** Once, right after the keyboard has left the page. */
  hasJustLeft(): boolean;
  end(): void;
}

/** In milliseconds. A busy page is late with its message. */
const JUST = 2000;
/** Whoever takes the keyboard from one dialog more often means to. */
const MOST_TIMES = 2;
const LOOK_EVERY_MS = 100;

const log = createLogger('frame');

/** `holder` has the frames of the open page. `shutOut` takes them away, and `letIn` loads the page anew. */
export function watchPageKeyboard(
  holder: HTMLElement,
  { shutOut, letIn }: { shutOut(): void; letIn(): void },
): PageKeyboard {
  const stop = new AbortController();
  const { signal } = stop;
  const isInPage = () => holder.contains(document.activeElement);
  let wasInPage = isInPage();
  let leftAt = Number.NEGATIVE_INFINITY;
  let times = 0;
  let isShutOut = false;

  /** Nothing in a page that isn't drawn takes the focus. Its window still can. */
  function hideUnderDialog(): void {
    log.warn('[page-keyboard] the page takes the keyboard from a dialog: hidden until that closes');
    holder.style.display = 'none';
    const look = setInterval(() => {
      if (isDialogOpen() && !signal.aborted) return;
      clearInterval(look);
      holder.style.display = '';
      times = 0;
      if (isShutOut && !signal.aborted) letIn();
      isShutOut = false;
    }, LOOK_EVERY_MS);
  }

  function takeAway(): void {
    log.warn('[page-keyboard] the page takes the keyboard while it is hidden: gone until the dialog closes');
    isShutOut = true;
    shutOut();
  }

  const noteLeft = () => {
    if (wasInPage && !isInPage()) leftAt = performance.now();
    wasInPage = isInPage();
  };
  document.addEventListener('focusin', noteLeft, { signal });
  // Nothing here may have it yet.
  window.addEventListener('focus', noteLeft, { signal });
  window.addEventListener(
    'blur',
    () => {
      if (!isInPage()) return;
      if (!isDialogOpen()) {
        wasInPage = true;
        times = 0;
      } else if (!isReturningKeyboard()) {
        times++;
        if (times === MOST_TIMES + 1) hideUnderDialog();
        else if (times > MOST_TIMES + 1 && !isShutOut) takeAway();
      }
    },
    { signal },
  );
  return {
    hasJustLeft() {
      const isJust = performance.now() - leftAt < JUST;
      leftAt = Number.NEGATIVE_INFINITY;
      return isJust;
    },
    end: () => stop.abort(),
  };
}
