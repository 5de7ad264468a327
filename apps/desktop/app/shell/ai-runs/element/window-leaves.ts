// A run on an element ends with its window. Whoever leaves or reloads that meanwhile is asked first, and finds their request in the
// element's card again.
import { askWhile } from '../../../core/form/ask-before-leaving.ts';
import { keepUnsentText, unsentText } from '../../../core/form/unsent-text.ts';
import { BEFORE_HARD_RECOVER_EVENT, BEFORE_SOFT_RELOAD_EVENT } from '../../../core/window-events.ts';
import { requestName } from '../../../editor/popup/begun-request.ts';

export interface RunningRequest {
  prompt: string;
  /** Empty for several elements. */
  cssSelector: string;
}

/** Answers what to call at the end of the run. */
export function holdWindow(filePath: string, { prompt, cssSelector }: RunningRequest): () => void {
  const name = requestName(filePath, cssSelector);
  const endAsking = askWhile(() => {
    // The person may have begun to write the next one.
    if (!unsentText(name)) keepUnsentText(name, prompt);
    return true;
  });
  const stop = new AbortController();
  for (const event of [BEFORE_SOFT_RELOAD_EVENT, BEFORE_HARD_RECOVER_EVENT])
    window.addEventListener(event, (leaving) => leaving.preventDefault(), { signal: stop.signal });
  return () => {
    endAsking();
    stop.abort();
    if (unsentText(name) === prompt) keepUnsentText(name, '');
  };
}
