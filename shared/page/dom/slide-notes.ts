/** What a speaker notes down for a slide stands in the slide, as its last child, where nobody else sees it. */
import { NOTES_ATTR, normalizeNotes } from '#shared/page/speaker-notes.ts';
import { elementIdOf } from './id-marks.ts';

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

/**
 * Nobody sees the notes of the slides that stand in the element or are it, and a new version of them may come without notes.
 * Answers how to give the new slides those of the old ones.
 */
export function keepSlideNotes(before: Element): (now: Element) => void {
  const noted = new Map(slidesIn(before).map((slide) => [elementIdOf(slide), slideNotes(slide)?.textContent]));
  return (now) => {
    for (const slide of slidesIn(now)) {
      const id = elementIdOf(slide);
      const text = id && noted.get(id);
      if (text && !slideNotes(slide)) setSlideNotes(slide, text);
    }
  };
}

const CARRIED_ATTR = 'data-lumivex-carried-notes';

/**
 * Mail programs and others show all words that are pasted there. On their way, notes stand where only a deck looks for them.
 * Changes the slide.
 */
export function packSlideNotes(copy: Element): void {
  for (const slide of slidesIn(copy)) {
    const notes = slideNotes(slide);
    if (!notes) continue;
    slide.setAttribute(CARRIED_ATTR, notes.textContent);
    notes.remove();
  }
}

export function unpackSlideNotes(pasted: Element): void {
  for (const slide of slidesIn(pasted)) {
    const text = slide.getAttribute(CARRIED_ATTR);
    slide.removeAttribute(CARRIED_ATTR);
    if (text) setSlideNotes(slide, text);
  }
}

function slidesIn(root: Element): Element[] {
  return [root, ...root.querySelectorAll('[data-lumivex-slide]')].filter((el) =>
    el.hasAttribute('data-lumivex-slide'),
  );
}
