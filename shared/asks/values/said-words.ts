// Whether a paper says a word of a question, in one of its forms or under another name.

import { fold } from '#shared/text/fold.ts';
import { SECOND_PARTS, sameThings } from './same-things.ts';

const PATTERNS = new Map<string, RegExp>();
const MOST_KEPT = 2000;
const COMPOUND = 5;

/** Finds a folded word in folded text: "invoices", "Annas", "Jahresstromrechnung". */
export function wordPattern(word: string): RegExp {
  let pattern = PATTERNS.get(word);
  if (pattern) return pattern;
  if (PATTERNS.size >= MOST_KEPT) PATTERNS.clear();
  const forms = [
    ...formsOf(word),
    ...sameThings(word)
      .filter((other) => other !== word)
      .flatMap(thingForms),
  ];
  pattern = new RegExp([...new Set(forms)].join('|'), 'u');
  PATTERNS.set(word, pattern);
  return pattern;
}

export function isSaid(word: string, text: string): boolean {
  return wordPattern(word).test(text);
}

const CALLED = new Map<string, RegExp>();

/** The same, and not under another name. */
export function isCalled(word: string, text: string): boolean {
  let pattern = CALLED.get(word);
  if (!pattern) {
    if (CALLED.size >= MOST_KEPT) CALLED.clear();
    pattern = new RegExp(formsOf(word).join('|'), 'u');
    CALLED.set(word, pattern);
  }
  return pattern.test(text);
}

const LEFT = '(?<![\\p{L}\\p{M}\\p{N}])';
const RIGHT = '(?![\\p{L}\\p{M}\\p{N}])';

function formsOf(word: string): string[] {
  const bare = escaped(word);
  if (/\p{Lo}/u.test(word) || /\d/.test(word)) return [bare];
  // "Bens Reisepass"
  if (word.length < COMPOUND && word.length > 3 && word.endsWith('s'))
    return [`${LEFT}${escaped(word.slice(0, -1))}s?${RIGHT}`, ...inCompounds(bare)];
  if (word.length < COMPOUND) return [`${LEFT}${bare}(?:'?s|es|n|en)?${RIGHT}`, ...inCompounds(bare)];
  // "Delivered" is said by "delivery", "Kruka" by "Kruk".
  const cut = word.length > 7 ? 2 : 1;
  const more = word.length > 6 ? 4 : 2;
  const stem = escaped(word.slice(0, -cut));
  // "Jahresstromrechnung", and not "answerphone".
  const inside = word.length > COMPOUND ? bare : `${LEFT}${bare}`;
  return [inside, `${LEFT}${stem}\\p{L}{0,${more}}${RIGHT}`];
}

function thingForms(thing: string): string[] {
  const bare = escaped(fold(thing)).replaceAll(' ', '\\s');
  return thing.length > COMPOUND ? [bare] : [`${LEFT}${bare}(?:s|es)?${RIGHT}`, ...inCompounds(bare)];
}

/** "Auto" in "Autoverzekering", and not in "automatic"; "reis" in "schoolreis". */
function inCompounds(word: string): string[] {
  return word.length > 3
    ? [`${LEFT}${word}(?=s?(?:${SECOND_PARTS}))`, `(?:${SECOND_PARTS})s?${word}${RIGHT}`]
    : [];
}

function escaped(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}
