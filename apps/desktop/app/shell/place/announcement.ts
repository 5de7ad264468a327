// What a screen reader says when the application has changed in a way that only shows.
import { createStore } from '../../core/store.ts';

export const announcement = createStore('');

/** The same words are said again: they differ from the last ones by a space that nobody sees. */
export function announce(text: string): void {
  announcement.update((last) => (last.endsWith('\u200b') ? text : `${text}\u200b`));
}
