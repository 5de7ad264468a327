// A page's own scripts can take the keyboard whenever they like. A dialog takes it back (`core/kit/dialogs`); a page that goes on all
// the same isn't drawn until the dialog closes, and one that even then gets at the keys is gone so long.
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { createLogger } from '../../core/log/logger.ts';
import { isReturningKeyboard } from '../view/keyboard-return.ts';

/** Whoever takes the keyboard from one dialog more often means to. */
const MOST_TIMES = 2;
const LOOK_EVERY_MS = 100;

const log = createLogger('frame');

/** `holder` has the frames of the open page. `shutOut` takes them away, and `letIn` loads the page anew. Answers what ends it. */
export function watchPageKeyboard(
  holder: HTMLElement,
  { shutOut, letIn }: { shutOut(): void; letIn(): void },
): () => void {
  const stop = new AbortController();
  const { signal } = stop;
  const isInPage = () => holder.contains(document.activeElement);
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

  window.addEventListener(
    'blur',
    () => {
      if (!isInPage()) return;
      if (!isDialogOpen()) times = 0;
      else if (!isReturningKeyboard()) {
        times++;
        if (times === MOST_TIMES + 1) hideUnderDialog();
        else if (times > MOST_TIMES + 1 && !isShutOut) takeAway();
      }
    },
    { signal },
  );
  return () => stop.abort();
}
