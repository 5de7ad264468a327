/** Keeps the marks on the page's links current: which links look like plain text is for text editing to say. */
import { textEditing } from '../neighbours/text-editing.ts';
import { onAttributesChanged, onChildrenChanged } from './page-watch.ts';

/** Each change that can matter asks for a pass; the passes wait until the page has been quiet for a moment. */
export function watchLinks(): void {
  schedulePass();
  onChildrenChanged(schedulePass);
  onAttributesChanged(['class', 'style', 'href'], schedulePass);
  if (document.readyState !== 'complete') addEventListener('load', schedulePass, { once: true });
}

const QUIET_FOR_MS = 300;

let timer = 0;

function schedulePass(): void {
  clearTimeout(timer);
  timer = window.setTimeout(() => textEditing.__markFlatLinks(), QUIET_FOR_MS);
}
