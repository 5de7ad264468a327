// Cuts a folded text into the statements that it makes: "Ben can have invoices without asking, but never send him payslips".
import { allMatches } from '#shared/asks/text/all-matches.ts';
import { barred, effectOf } from './cues.ts';
import type { RuleLanguage } from './words/language.ts';
import { languageOf } from './words/languages.ts';

/** "Anna S. can have …" goes on. */
const SENTENCE_END =
  /[!?\n]+|(?<!(?<![a-z0-9])(?:[a-z]|mr|mrs|ms|dr|st|inc|ltd|co|no|vs|etc|prof|jr|sr))\.(?=\s|$)/;

/** So many letters tell how a statement ends. */
const END_MAX = 60;

export function clauses(text: string): string[] {
  const language = languageOf(text);
  const found: string[] = [];
  for (const sentence of text.split(SENTENCE_END)) {
    for (const statement of statementsOf(sentence.trim(), language)) {
      // "… No need to ask" is said of what was named before.
      if (found.length > 0 && isBare(statement, found.at(-1)!, language))
        found.push(`${found.pop()}, ${statement}`);
      else if (statement) found.push(statement);
    }
  }
  // Said twice, it is one rule.
  return [...new Set(found)];
}

function statementsOf(sentence: string, language: RuleLanguage): string[] {
  const found: string[] = [];
  let start = 0;
  for (const { index, 0: match } of allMatches(language.breaks, sentence)) {
    const [before, after] = [sentence.slice(start, index), sentence.slice(index + match.length)];
    const goesOn = language.leadsOn.test(before) || language.hangs.test(before.slice(-END_MAX));
    const isBegun = language.begins.test(before) && !goesOn;
    if (!isBegun || !isNew(before, after, language)) continue;
    found.push(before);
    start = index + match.length;
  }
  found.push(sentence.slice(start));
  return found.map((statement, at) => withEffect(statement, found, at, language));
}

function isNew(before: string, after: string, language: RuleLanguage): boolean {
  const { begins, toSomebody } = language;
  return begins.test(after) || (toSomebody.test(before) && toSomebody.test(after));
}

/** Only says that nobody has to ask, or that somebody has to after all. */
function isBare(statement: string, before: string, language: RuleLanguage): boolean {
  const { unasked, freed, asks, subject, they, plain, everything } = language;
  const free = barred(barred(statement, unasked), freed);
  const isKept = ['hold', 'lock'].includes(effectOf(before, language)?.effect ?? '');
  // "Will has to ask me" is said of Will.
  const other = subject.exec(statement)?.[1];
  const isOfOther = other !== undefined && other.search(they) < 0;
  const rest = free === statement && !isKept && !isOfOther ? barred(statement, asks) : free;
  const words = rest.match(/[\p{L}\p{N}'-]+/gu) ?? [];
  return rest !== statement && rest.search(everything) < 0 && words.every((word) => plain.has(word));
}

/** "Ben can have invoices and Anna can have receipts without asking" frees both. */
function withEffect(statement: string, all: readonly string[], at: number, language: RuleLanguage): string {
  if (all.length === 1 || effectOf(statement, language, at > 0)) return statement;
  const next = all
    .slice(at + 1)
    .map((other) => effectOf(other, language)?.effect)
    .find(Boolean);
  return next === 'auto' ? `${statement} ${language.freeing}` : statement;
}
