/**
 * What a speaker notes down goes into its slide as a small change of its own: the rest of the deck may be half written by
 * Vyr at that moment. While Vyr writes the slide itself, the notes wait.
 */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { setSlideNotes, slideNotes } from '#shared/page/dom/slide-notes.ts';
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { layers } from '../../core/history/layers.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { pushElementDelete, pushElementInsert, pushElementReplace } from '../../core/operations/record-edit.ts';

export function noteOnSlide(slide: Element, text: string): void {
  waiting.set(getOrAssignElementId(slide), text);
  writeWaiting();
}

const RETRY_MS = 300;

/** The newest text, by the id of its slide. */
const waiting = new Map<string, string>();
let timer: ReturnType<typeof setTimeout> | undefined;

function writeWaiting(): void {
  clearTimeout(timer);
  for (const [id, text] of waiting) {
    const [slide] = liveElementsByIds([id]);
    if (slide && isElementLockedByAI(slide)) continue;
    waiting.delete(id);
    if (slide) layers.besideTyping(() => write(slide, text));
  }
  if (waiting.size) timer = setTimeout(writeWaiting, RETRY_MS);
}

function write(slide: Element, text: string): void {
  const old = slideNotes(slide);
  const before = old ? opOuterHTML(old) : '';
  const place = old ? authoredChildren(slide).indexOf(old) : -1;
  if (!setSlideNotes(slide, text)) return;
  const notes = slideNotes(slide);
  if (!notes) pushElementDelete(slide, place, before);
  else if (old) pushElementReplace(notes, before, undefined, 'Speaker notes');
  else pushElementInsert(slide, authoredChildren(slide).indexOf(notes), notes.outerHTML);
  // The operation has told all of it.
  sendContentChanged(buildCssSelector(slide), { attributeOps: [] });
}
