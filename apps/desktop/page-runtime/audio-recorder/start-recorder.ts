/**
 * Gives every recorder of a page its controls. They stand behind it as an element that no page is saved with, so its markup stays
 * as it is. While a page is edited they rest.
 */

import { readerWords } from '#shared/page/dom/reader-words.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { RECORDER_WORDS } from '#shared/page/reader-words.ts';
import { isEdited, part } from '../drawn-blocks/draw-blocks.ts';
import { recorderControls } from './recorder.ts';

const RECORDER = '[data-lx-audio="record" i]';
const KIND = 'audio-recorder';
const shown = new Map<Element, { host: HTMLElement; end(): void }>();

const observer = new MutationObserver(follow);
// The script may be loaded again: the later one takes over.
const TAKE_OVER = `lx-${KIND}`;
document.dispatchEvent(new Event(TAKE_OVER));
document.addEventListener(
  TAKE_OVER,
  () => {
    observer.disconnect();
    for (const recorder of shown.keys()) leave(recorder);
  },
  { once: true },
);
observer.observe(document, { subtree: true, childList: true });
follow();

function follow(): void {
  for (const [recorder, { host }] of shown) {
    if (!recorder.isConnected || !host.isConnected) leave(recorder);
  }
  for (const recorder of document.querySelectorAll(RECORDER)) if (!shown.has(recorder)) show(recorder);
}

function show(recorder: Element): void {
  const host = part('div', '');
  host.setAttribute(OVERLAY_ATTR, KIND);
  host.contentEditable = 'false';
  const inside = host.attachShadow({ mode: 'open' });
  const known = { host, end: () => {} };
  shown.set(recorder, known);
  recorder.after(host);
  void readerWords(recorder, RECORDER_WORDS).then(({ words }) => {
    if (shown.get(recorder) !== known) return;
    const { root, end } = recorderControls(words, { isResting: isEdited() });
    inside.append(root);
    known.end = end;
  });
}

function leave(recorder: Element): void {
  const known = shown.get(recorder);
  shown.delete(recorder);
  known?.end();
  known?.host.remove();
}
