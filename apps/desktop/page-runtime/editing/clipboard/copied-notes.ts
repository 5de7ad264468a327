/**
 * A footnote's words stand elsewhere in its document. Whoever copies the mark takes them along on it, so that it doesn't
 * arrive empty in another document.
 */
import { FOOTNOTE_ATTR, FOOTNOTE_NOTE_ATTR, FOOTNOTES_ATTR } from '#shared/documents/document-markup.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pastedFragment } from './clean-paste.ts';

/** On a mark that is on its way: the markup of its note, as in an address. */
export const WORDS_ATTR = 'data-lx-fn-words';
const MARK = `sup[${FOOTNOTE_ATTR}]`;
const NOTE = `[${FOOTNOTE_NOTE_ATTR}]`;

export function takeNotesAlong(copy: ParentNode): void {
  const marks = copy.querySelectorAll(MARK);
  if (!marks.length) return;
  const notes = new Map(
    Array.from(document.querySelectorAll(NOTE), (note) => [note.getAttribute(FOOTNOTE_NOTE_ATTR), note]),
  );
  for (const mark of marks) {
    const note = notes.get(mark.getAttribute(FOOTNOTE_ATTR));
    if (note) mark.setAttribute(WORDS_ATTR, encodeURIComponent(stripTransientEditorChrome(note.innerHTML)));
  }
}

/** The same for the markup of whole elements. */
export function markupWithNotes(markup: string): string {
  if (!markup.includes(`${FOOTNOTE_ATTR}=`)) return markup;
  const template = inertTemplate(markup);
  takeNotesAlong(template.content);
  return template.innerHTML;
}

/** Before pasted content comes into the page. A mark beside its original gets a key of its own. */
export function unpackNotes(content: ParentNode): void {
  const marks = content.querySelectorAll(MARK);
  // Copied in another way, they may stand below the text.
  const notes = new Map(
    Array.from(content.querySelectorAll(NOTE), (note) => [note.getAttribute(FOOTNOTE_NOTE_ATTR), note]),
  );
  for (const mark of marks) {
    const known = mark.getAttribute(FOOTNOTE_ATTR)!;
    const words = mark.getAttribute(WORDS_ATTR);
    mark.removeAttribute(WORDS_ATTR);
    const content = words === null ? notes.get(known) : pastedFragment(decodeURIComponent(words), true);
    if (!content) continue;
    const isBesideOriginal = document.querySelector(`sup[${FOOTNOTE_ATTR}="${CSS.escape(known)}"]`) !== null;
    const key = isBesideOriginal ? newNoteKey() : known;
    mark.setAttribute(FOOTNOTE_ATTR, key);
    const note = document.createElement('p');
    note.append(...content.childNodes);
    arrived.set(key, note);
  }
  for (const region of content.querySelectorAll(`[${FOOTNOTES_ATTR}]`))
    region.replaceWith(...(marks.length ? [] : region.childNodes));
  for (const note of content.querySelectorAll(NOTE)) note.removeAttribute(FOOTNOTE_NOTE_ATTR);
}

/** A note has none of its own: their marks would count along with those of the text. */
export function dropMarksFor(place: Element | null, content: ParentNode): void {
  if (place?.closest(NOTE)) for (const mark of content.querySelectorAll(MARK)) mark.remove();
}

/** The note that has come with a pasted mark, once. */
export function takeArrivedNote(key: string): HTMLElement | null {
  const note = arrived.get(key) ?? null;
  arrived.delete(key);
  return note;
}

export function newNoteKey(): string {
  return `n${crypto.randomUUID().slice(0, 8)}`;
}

const arrived = new Map<string, HTMLElement>();
