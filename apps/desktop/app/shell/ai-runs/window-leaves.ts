// A run whose answer this window puts into the page ends with the window. Whoever leaves or reloads that meanwhile is asked first, and
// finds their request again where it was typed, before the next one that was begun there.
import { askWhile, keepAtLeaving } from '../../core/form/ask-before-leaving.ts';
import { putBackText } from '../../core/form/unsent-text.ts';
import { signOutBeganAt } from '../../core/session/session.ts';
import { BEFORE_HARD_RECOVER_EVENT, BEFORE_SOFT_RELOAD_EVENT } from '../../core/window-events.ts';

export interface TypedRequest {
  text: string;
  /** By which the tab keeps what is typed in that field. */
  field: string;
}

/** Without a request, it waits somewhere else already. Answers what to call at the end of the run. */
export function holdWindow(typed?: TypedRequest): () => void {
  const { text = '', field = '' } = typed ?? {};
  const endAsking = askWhile(() => true);
  const endKeeping = keepAtLeaving(() => {
    if (text && !signOutBeganAt.get()) putBackText(field, text);
  });
  const stop = new AbortController();
  for (const event of [BEFORE_SOFT_RELOAD_EVENT, BEFORE_HARD_RECOVER_EVENT])
    window.addEventListener(event, (leaving) => leaving.preventDefault(), { signal: stop.signal });
  return () => {
    endAsking();
    endKeeping();
    stop.abort();
  };
}
