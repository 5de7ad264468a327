// What a person may say of a rule that none of its lists can hold: a time, an amount, an exception.
import { readConstraints } from '#shared/asks/reader/constraints.ts';
import { fold } from '#shared/text/fold.ts';
import { covered, type Place, placesOf, wordBefore } from './clause/places.ts';
import { barred } from './cues.ts';
import type { RuleDraft } from './rule-draft.ts';
import type { RuleLanguage } from './words/language.ts';
import { languageOf } from './words/languages.ts';

/** At once: the reader of rules asks at every send. */
export function saysLimit(draft: RuleDraft): boolean {
  const { text, language } = unnamed(draft);
  return text.search(language.limits) >= 0 || SOME_OF_THEM.test(text);
}

/** "Invoices, but not the Acme ones": which of them that are, titles alone don't tell. */
const SOME_OF_THEM =
  /(?<![a-z])(?:not|never|no) (?!one(?![a-z]))(?:[a-z0-9'-]+ ){0,3}?(?:ones?|those)(?![a-z])|(?<![a-z])(?:not|never) [a-z0-9-]+'s(?= *(?:$|[,;.|]))|(?<![a-z])khong phai (?:cua|cai|nhung cai|may cai)(?![a-z])/;

/** Whether an ask in these words would look for some of the files only. It takes longer, and knows more ways to say so. */
export function readsLimited(draft: RuleDraft, now = Date.now()): boolean {
  const { when, filters, money, count } = readConstraints(unnamed(draft).text.replace(/[|=]+/g, ','), now);
  return [when, filters, money].some((list) => list.length > 0) || count !== null;
}

interface Said {
  words: string;
  /** Folded, with bars in place of what limits nothing. */
  text: string;
  language: RuleLanguage;
}

let last: Said | undefined;

/** All drafts of a sentence have the same words. */
function saidIn(words: string): Said {
  if (last?.words !== words) {
    const folded = fold(words.normalize('NFC')).replace(/[’ʼ]/g, "'");
    const language = languageOf(folded);
    const { freed, unasked, cap, harmless } = language;
    const text = [freed, unasked, cap, harmless].reduce((left, pattern) => barred(left, pattern), folded);
    last = { words, text, language };
  }
  return last;
}

/** Without the names that the draft holds: "May 2026" may be a folder. */
function unnamed({ words, who, what }: RuleDraft): Pick<Said, 'text' | 'language'> {
  const { text, language } = saidIn(words);
  const names = [...('names' in who ? who.names : []), ...what.folders, ...what.keywords]
    .map(fold)
    .sort((a, b) => b.length - a.length);
  const without = (said: string, places: readonly Place[]): string =>
    places.reduce((rest, place) => covered(rest, place, '|'), said);
  // People say "leases" where the draft has "lease".
  const left = names.reduce(
    (said, name) => without(said, name ? [...placesOf(said, `${name}s`), ...placesOf(said, name)] : []),
    text,
  );
  // What goes "to May" has nothing to do with the month.
  const first = 'names' in who ? who.names.map((name) => fold(name).split(' ', 1)[0]!) : [];
  const others = first.flatMap((name) =>
    placesOf(left, name).filter(({ start }) => language.leads.has(wordBefore(left, start))),
  );
  return { language, text: without(left, others) };
}
