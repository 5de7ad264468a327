// A run whose answer this window puts into the page ends with the window. Whoever leaves or reloads that meanwhile is asked first, and
// finds their request again where it was typed.
import { askWhile } from '../../core/form/ask-before-leaving.ts';
import { keepUnsentText, unsentText } from '../../core/form/unsent-text.ts';
import { BEFORE_HARD_RECOVER_EVENT, BEFORE_SOFT_RELOAD_EVENT } from '../../core/window-events.ts';

export interface TypedRequest {
  text: string;
  /** By which the tab keeps what is typed in that field. */
  field: string;
}

/** Without a request, it waits somewhere else already. Answers what to call at the end of the run. */
export function holdWindow(typed?: TypedRequest): () => void {
  const { text = '', field = '' } = typed ?? {};
  const endAsking = askWhile(() => {
    // The person may have begun to write the next one.
    if (text && !unsentText(field)) keepUnsentText(field, text);
    return true;
  });
  const stop = new AbortController();
  for (const event of [BEFORE_SOFT_RELOAD_EVENT, BEFORE_HARD_RECOVER_EVENT])
    window.addEventListener(event, (leaving) => leaving.preventDefault(), { signal: stop.signal });
  return () => {
    endAsking();
    stop.abort();
    if (text && unsentText(field) === text) keepUnsentText(field, '');
  };
}
