// What a speaker notes down for the slides of a deck. The notes are taken out of the page before it is pictured, and go into the file
// beside the slides.
import { notesOfSlides } from '../../../page/speaker-notes.ts';
import { SLIDE_SELECTOR } from '../../deck/composition.ts';

const kept = new WeakMap<Element, string>();

/** To be called while the notes still stand in the page. */
export function keepNotes(): void {
  const slides = [...document.querySelectorAll(SLIDE_SELECTOR)];
  for (const [at, notes] of notesOfSlides(slides).entries()) if (notes) kept.set(slides[at]!, notes);
}

/** One text for each of the deck's slides that are left. */
export function keptNotes(): string[] {
  return [...document.querySelectorAll(SLIDE_SELECTOR)].map((slide) => kept.get(slide) ?? '');
}
