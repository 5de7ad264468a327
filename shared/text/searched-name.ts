// The names of pages, folders, forms and headings as they are looked for. Whoever types what they read finds them, whatever signs stand
// in them and whatever the file is called.
import { foldLatinSpecials } from './character-map.ts';
import { withEvenSigns } from './even-signs.ts';
import { fold } from './fold.ts';

/** "budget-plan_2026.html" is shown as "Budget plan 2026". To be held against another one that has gone this way. */
export function searchedName(text: string): string {
  return searchedLetters(foldLatinSpecials(text))
    .replace(/[\s/]+/g, ' ')
    .trim();
}

/** The same letter for letter, for whoever marks what was found. */
export function searchedLetters(text: string): string {
  return fold(withEvenSigns(text).replace(STROKED, foldLatinSpecials)).replace(/[-_]/g, ' ');
}

const STROKED = /[łøı]/gi;
