// A mistyped ask, as it was meant: "invioce" is "invoice" where files say that, and none says the other.
import { englishWord } from '#shared/asks/words/vocabulary.ts';
import { fold } from '#shared/text/fold.ts';
import { inSingular } from './asked-words.ts';
import type { FileIndex } from './file-index.ts';
import { placesOf, wordsOf } from './index-words.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

/** Short words are a letter away from many others. */
const SHORTEST = 5;

/** Null where every word is known, or nothing is close to it. */
export function respelled(index: FileIndex, { text, words, people, families }: UnderstoodAsk): string | null {
  const ofPapers = new Set(families.flatMap((one) => one.words));
  const unknown = words.filter(
    (word) =>
      word.length >= SHORTEST &&
      /^\p{L}+$/u.test(word) &&
      !people.includes(word) &&
      !ofPapers.has(word) &&
      !englishWord(word) &&
      !index.knows(word),
  );
  let meant = text;
  for (const word of unknown) {
    const near = index.nearest(word);
    if (!near) continue;
    meant = meant.replace(/[\p{L}\p{M}]+/gu, (typed) => {
      const isIt = fold(typed) === word || wordsOf(inSingular(`· ${typed}`, [])).includes(word);
      return isIt ? asTyped(asWritten(index, near), typed) : typed;
    });
  }
  return meant === text ? null : meant;
}

/** With its accents, as a file has it. */
function asWritten(index: FileIndex, word: string): string {
  const [id] = index.havingJust([word], 'name');
  const [file] = id === undefined ? [] : index.byId([id]);
  const [place] = file ? placesOf([word], file.name, 1) : [];
  const written = place ? file!.name.slice(...place) : word;
  return fold(written) === word ? written : word;
}

/** With the capitals of what was typed. */
function asTyped(word: string, typed: string): string {
  if (typed === typed.toLowerCase()) return word.toLowerCase();
  return /^\p{Lu}/u.test(typed) ? word[0]!.toUpperCase() + word.slice(1) : word;
}
