/** What a speaker notes down for a slide stands in the slide, as its last child, where nobody else sees it. */
import { NOTES_ATTR, normalizeNotes } from '#shared/page/speaker-notes.ts';

export function slideNotes(slide: Element): Element | null {
  return [...slide.children].find((child) => child.hasAttribute(NOTES_ATTR)) ?? null;
}

/** Answers whether the slide has changed. */
export function setSlideNotes(slide: Element, raw: string): boolean {
  const text = normalizeNotes(raw);
  const notes = slideNotes(slide);
  if (!text) {
    notes?.remove();
    return Boolean(notes);
  }
  if (notes && normalizeNotes(notes.textContent) === text) return false;
  const written = notes ?? slide.ownerDocument.createElement('div');
  if (!notes) {
    written.setAttribute(NOTES_ATTR, '');
    written.setAttribute('hidden', '');
    slide.append(written);
  }
  written.textContent = text;
  return true;
}
