// The words of a text as they were typed, by what they are folded: reading knows only small letters without accents, and a
// person reads their own.
import { fold } from '#shared/text/fold.ts';

interface TypedWords {
  typed: string;
  words: string[];
  /** Folded, and without the signs around them. */
  bare: string[];
  /** Those that were typed like names. */
  names?: Set<string>;
}

let last: TypedWords | undefined;

/** The typed words that a folded phrase stands for; the phrase itself when they aren't there. */
export function originalWords(typed: string, phrase: string): string {
  const wanted = phrase.split(/\s+/).filter(Boolean);
  const { words, bare } = typedWords(typed);
  const at = bare.findIndex((_, from) => wanted.every((word, step) => bare[from + step] === word));
  if (wanted.length === 0 || at < 0) return phrase;
  return words
    .slice(at, at + wanted.length)
    .join(' ')
    .replace(/[.,;:!?]+$/, '');
}

/** Whether a folded word was typed like a name: with a capital letter that no sentence has to begin with. */
export function typedAsName(typed: string, word: string): boolean {
  const kept = typedWords(typed);
  const { words, bare } = kept;
  kept.names ??= new Set(
    bare.filter((_, at) => at > 0 && isName(words[at]!) && !/[.!?:]$/.test(words[at - 1]!)),
  );
  return kept.names.has(word);
}

/** Whether a name was typed with its own accents, or without any: "thể" is nobody called The. */
export function isTyped(typed: string, name: string): boolean {
  const folded = fold(name.normalize('NFC'));
  const spelled = [marksOf(name), marksOf(folded)];
  const { words, bare } = typedWords(typed);
  return bare.some(
    (text, at) =>
      text.replace(/'s$/, '') === folded && spelled.includes(marksOf(words[at]!.replace(/'s\b/, ''))),
  );
}

/** "Hòa" and "Hoà" are one name. */
function marksOf(word: string): string {
  return (
    word
      .toLowerCase()
      .normalize('NFD')
      .match(/[\p{L}\p{M}]/gu) ?? []
  )
    .sort()
    .join('');
}

/** One capital and small letters: neither "PDF" nor a shouted sentence. */
function isName(word: string): boolean {
  return /^[^\p{L}]*\p{Lu}.*\p{Ll}/u.test(word);
}

/** Each clause of a text looks its words up. */
function typedWords(typed: string): TypedWords {
  if (last?.typed !== typed) {
    const words = typed.split(/\s+/).filter(Boolean);
    last = { typed, words, bare: words.map((word) => fold(word).replace(/[^a-z0-9'-]/g, '')) };
  }
  return last;
}
