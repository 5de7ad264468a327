// Puts what is being typed into the notes of a slide into the page copy.
import { setSlideNotes, slideNotes } from '#shared/page/dom/slide-notes.ts';
import { soleHolder } from './id-index.ts';
import { beforeChange } from './source-text.ts';

/** Answers how to take it out again, which must come before any other change; null when the copy has no such slide. */
export function putTypedNotes(
  copy: Document,
  { slideId, text }: { slideId: string; text: string },
): (() => void) | null {
  const slide = soleHolder(copy, slideId);
  if (!slide) return null;
  beforeChange(copy);
  const notes = slideNotes(slide);
  const [before, behind] = [notes?.textContent ?? '', notes?.nextSibling ?? null];
  if (!setSlideNotes(slide, text)) return () => {};
  return () => {
    if (!notes) slideNotes(slide)?.remove();
    else {
      notes.textContent = before;
      if (!notes.parentNode) slide.insertBefore(notes, behind);
    }
  };
}
