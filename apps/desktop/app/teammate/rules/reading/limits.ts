// What a person may say of a rule that none of its lists can hold: a time, an amount, an exception.
import { readConstraints } from '#shared/asks/reader/constraints.ts';
import { fold } from '#shared/text/fold.ts';
import { barred } from './cues.ts';
import type { RuleDraft } from './rule-draft.ts';
import { languageOf } from './words/languages.ts';

/** At once: the reader of rules asks at every send. */
export function saysLimit(draft: RuleDraft): boolean {
  const { text, language } = unnamed(draft);
  return text.search(language.limits) >= 0;
}

/** Whether an ask in these words would look for some of the files only. It takes longer, and knows more ways to say so. */
export function readsLimited(draft: RuleDraft, now = Date.now()): boolean {
  const { when, filters, money, count } = readConstraints(unnamed(draft).text.replace(/[|=]+/g, ','), now);
  return [when, filters, money].some((list) => list.length > 0) || count !== null;
}

/** What was said, without the names that the draft holds ("May 2026" may be a folder) and without what limits nothing. */
function unnamed({ words, who, what }: RuleDraft) {
  const said = fold(words.normalize('NFC')).replace(/[’ʼ]/g, "'");
  const language = languageOf(said);
  const names = [...('names' in who ? who.names : []), ...what.folders, ...what.keywords].map(fold);
  const text = names
    .sort((a, b) => b.length - a.length)
    .reduce((left, name) => (name ? left.replaceAll(name, '|') : left), said);
  const { freed, unasked, cap, harmless } = language;
  return {
    language,
    text: [freed, unasked, cap, harmless].reduce((left, pattern) => barred(left, pattern), text),
  };
}
