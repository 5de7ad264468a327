// Whoever is called Anna among two Annas has a whole name: nothing goes to the wrong one unseen.
import { firstOf } from '../../thread/people/names.ts';

/** The first name, or the whole one where somebody else of these has the same first name. */
export function shortName(name: string, known: readonly { name: string }[]): string {
  const first = firstOf(name);
  const key = keyOf(first);
  return known.some((one) => one.name !== name && keyOf(firstOf(one.name)) === key) ? name : first;
}

const keyOf = (text: string) => text.normalize('NFC').toLocaleLowerCase();
