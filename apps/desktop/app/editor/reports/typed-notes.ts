// What is being typed into the notes of a slide, until the slide has it. Should the window go before, it is put there all the same.
import { createStore } from '../../core/store.ts';

export interface TypedNotes {
  slideId: string;
  text: string;
}

export const typedNotes = createStore<TypedNotes | null>(null);

/** The slide has them, or will have them in a moment. */
export function endTypedNotes(slideId: string): void {
  typedNotes.update((now) => (now?.slideId === slideId ? null : now));
}
