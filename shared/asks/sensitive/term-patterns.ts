// Patterns of terms as papers print them. They are matched against folded text.

import { alternation } from '#shared/text/phrase-patterns.ts';

/** The first match of any of the terms; lists have "|" between the terms. */
export function termRe(...lists: string[]): RegExp {
  return new RegExp(termSource(...lists), 'u');
}

/** To stand in a larger pattern. Where a term has "’", papers may have either form of the apostrophe. */
export function termSource(...lists: string[]): string {
  const terms = lists.flatMap((list) => list.split('|')).map((term) => term.normalize('NFC'));
  return `(?:${(alternation(terms)?.source ?? '(?!)').replaceAll('’', "['’]")})`;
}
