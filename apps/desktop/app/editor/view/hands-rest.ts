// What comes up by itself and takes the keyboard waits until nobody is in the middle of a word, in the page or in a field.
import { isTextEntry } from '../../core/phone/typing.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

/** Longer than between two words. */
const REST_MS = 800;
/** A page's script can say that somebody writes. */
const MOST_MS = 30_000;

/** At once where nobody can be writing. */
export function whenHandsRest(act: () => void): void {
  const { activeElement: at } = document;
  if (!(at instanceof HTMLIFrameElement || isTextEntry(at))) {
    act();
    return;
  }
  const stop = new AbortController();
  const end = () => {
    stop.abort();
    endReports();
    clearTimeout(timer);
    clearTimeout(last);
    act();
  };
  let timer = setTimeout(end, REST_MS);
  const last = setTimeout(end, MOST_MS);
  const writing = () => {
    clearTimeout(timer);
    timer = setTimeout(end, REST_MS);
  };
  addEventListener('keydown', writing, { capture: true, signal: stop.signal });
  const endReports = onFrameReport('operation', ({ type }) => {
    if (type === 'textEdit') writing();
  });
}
