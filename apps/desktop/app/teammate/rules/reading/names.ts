// People and firms by their names in a folded text.
import { fold } from '#shared/text/fold.ts';
import { kindsIn } from './kinds-in.ts';
import type { Named } from './rule-draft.ts';
import { topicsIn } from './topics-in.ts';
import { originalWords } from './typed-words.ts';
import { languageOf } from './words/languages.ts';

/** Who is named anywhere, by the whole name or its first word. */
export function findNamed<T extends Named>(entries: readonly T[], text: string): T[] {
  // Most people aren't named, which a look at the words tells at once.
  const words = new Set(text.split(/[^a-z0-9]+/));
  return entries.filter((entry) => {
    // Where the whole name stands, its first word does, too.
    const first = firstWordOf(entry);
    const isLikely = words.has(first) || /[^a-z0-9]/.test(first);
    return first.length >= 2 && isLikely && placeOf(text, first) >= 0;
  });
}

const FIRST_WORDS = new WeakMap<Named, string>();

/** Folded once: every sentence is looked through for everybody. */
function firstWordOf(entry: Named): string {
  let first = FIRST_WORDS.get(entry);
  if (first === undefined) {
    [first = ''] = fold(entry.name).trim().split(/\s/, 1);
    FIRST_WORDS.set(entry, first);
  }
  return first;
}

/** Where the words stand as whole words, from a place on, or -1. */
export function placeOf(text: string, words: string, from = 0): number {
  if (words === '') return -1;
  for (let at = text.indexOf(words, from); at >= 0; at = text.indexOf(words, at + 1)) {
    if (!isLetter(text[at - 1]) && !isLetter(text[at + words.length])) return at;
  }
  return -1;
}

/** As it was typed: somebody by what they are ("my accountant"), or by a name. Null when nobody stands there. */
export function unknownNameIn(clause: string, typed: string): string | null {
  // In the clause, the words that tell the language may be barred.
  const { role, subject, to, notAName, namesAreWords, team, anyone, plain } = languageOf(fold(typed));
  const byRole = clause.match(role)?.[0];
  if (byRole) return originalWords(typed, byRole.trim());
  const names = [subject, to].map((pattern) => (pattern.exec(clause)?.[1] ?? '').replace(/'s$/, '').trim());
  const name = names.find(
    (candidate) =>
      candidate !== '' &&
      ((namesAreWords && !candidate.includes(' ')) || !candidate.split(' ').every((word) => plain.has(word))) &&
      ![NO_NAME, notAName, team, anyone].some((pattern) => candidate.search(pattern) >= 0) &&
      topicsIn(candidate, 'hold').length === 0 &&
      kindsIn(candidate).length === 0,
  );
  return name === undefined ? null : originalWords(typed, name);
}

const NO_NAME = /^(?:send|share|give|let|always|please|just|only|auto|automatically|tu|gui|chia)(?![a-z0-9])/;

function isLetter(character = ' '): boolean {
  if (character < '\x80')
    return (character >= 'a' && character <= 'z') || (character >= '0' && character <= '9');
  return /[\p{L}\p{N}]/u.test(character);
}
