// What is being typed beside the page into the notes of a slide or the name of a tab, until these have it. Should the window go before,
// it is put there all the same.
import { createStore } from '../../core/store.ts';

export interface TypedBeside {
  as: 'notes' | 'name';
  /** Of the slide or tab. */
  id: string;
  text: string;
}

export const typedBeside = createStore<TypedBeside | null>(null);

/** The page has it, or will have it in a moment. */
export function endTypedBeside(id: string): void {
  typedBeside.update((now) => (now?.id === id ? null : now));
}

/** So long it takes at most until the page has what it was sent. */
export const WRITTEN_WITHIN_MS = 1000;
