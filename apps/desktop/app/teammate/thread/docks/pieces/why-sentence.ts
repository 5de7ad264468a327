// One sentence that says why a file is offered: "The name says “lease”, and it’s for March 2024."
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { wordList } from '../../../../core/words/lists.ts';
import type { TextParameters, Translate } from '../../../../core/words/translate.ts';
import { friendlyTitle, periodLabel } from '../../file-titles/friendly-title.ts';
import { firstOf } from '../../people/names.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import { type AskWords, missingWords } from '../../view-model/verdict.ts';

/**
 * One reason, not yet put into words: `key` names its text, and the other fields are what
 * `whySentence` fills in.
 */
interface Clause {
  key: string;
  /** Shown in quotes. */
  words?: readonly string[];
  labels?: readonly string[];
  date?: string;
  params?: TextParameters;
}

/** `first` keeps the sentence to its first reason. */
export function whySentence(
  row: OfferCandidate,
  env: Pick<ThreadEnv, 't' | 'locale' | 'th'>,
  parse: boolean,
  rows: readonly OfferCandidate[],
  ask: AskWords,
  { first = false }: { first?: boolean } = {},
): string {
  const { t, locale, th } = env;
  // Also matches longer tags such as "ja-JP" or "zh-Hant", since only the start is tested.
  const stop = /^(?:ja|zh|yue)/i.test(locale) ? '' : '.';
  const missing = missingWords(row, rows, ask);
  const lacks = missing.length
    ? `${capital(t('teammate.thread.why.lacks', { words: quoted(missing, t, locale) }), locale)}${stop}`
    : '';
  const title = friendlyTitle(row, { parse });
  // A year alone stands in the name.
  const isExact = title.period?.month || title.period?.quarter;
  const period = title.familyKey && isExact ? periodLabel(title.period, locale) : '';
  const all = clausesOf(row, period, th.userId);
  // With no reason to give, what is lacking stands alone; if nothing is lacking either, the answer
  // is empty.
  if (!all.length) return lacks;
  const name = firstOf(th.kind === 'firm' ? th.name : (th.person?.displayName ?? th.name));
  // Each clause gets `name`, whether its text uses it or not. The date goes in as a function, so
  // the language comes from whoever calls it and not from `locale` here.
  const said = (first ? all.slice(0, 1) : all).map(({ key, words, labels, date, params }) =>
    t(key, {
      ...params,
      name,
      ...(words && { words: quoted(words, t, locale) }),
      ...(labels && { labels: wordList(labels, locale) }),
      ...(date && { date: (language: string) => longDate(date, language) }),
    }),
  );
  // `wordList` joins the clauses into one sentence, so only its first letter is raised. An empty
  // `lacks` adds no trailing space.
  return `${capital(wordList(said, locale), locale)}${stop}${lacks && ` ${lacks}`}`;
}

/**
 * Texts for reasons that quote words. `content` is here and in `PLAIN`: with terms it says which
 * words were found, without them only that the meaning fits.
 */
const WORDS: Readonly<Record<string, string>> = {
  name: 'teammate.thread.why.name',
  content: 'teammate.thread.why.content',
  'image-text': 'teammate.thread.why.imageText',
};
const PLAIN: Readonly<Record<string, string>> = {
  content: 'teammate.thread.why.meaning',
  looks: 'teammate.thread.why.looks',
  people: 'teammate.thread.why.people',
};

/**
 * Keeps the order of `why`, then adds the period, then the sending. With `first`, those two are
 * therefore told only when nothing stands before them.
 */
function clausesOf({ why = [], sent }: OfferCandidate, period: string, asker: string | undefined): Clause[] {
  const inName = new Set(why.flatMap(({ k, terms = [] }) => (k === 'name' ? terms : [])));
  const clauses = why.flatMap(({ k, terms, labels, name, teeth, date }): Clause[] => {
    // A word is told once.
    const words = terms?.filter((word) => word && (k === 'name' || !inName.has(word)));
    // `Object.hasOwn` keeps a kind such as "constructor" from finding something that each object
    // inherits.
    if (words?.length && Object.hasOwn(WORDS, k)) return [{ key: WORDS[k]!, words }];
    // Had terms, but the name has told them all: with "lease" in both name and content, the
    // content clause is dropped here. Without this line it would fall through to `PLAIN` and claim
    // a match by meaning.
    if (terms?.some(Boolean) && Object.hasOwn(WORDS, k)) return [];
    if (k === 'shows' && labels?.length) return [{ key: 'teammate.thread.why.shows', labels }];
    if (k === 'within' && name) return [{ key: 'teammate.thread.why.within', params: { file: name } }];
    // Comes before the line for a named part, so a part with both is told by its count; a count of
    // 0 falls through to the name.
    if (k === 'part' && teeth) return [{ key: 'teammate.thread.why.teeth', params: { count: teeth } }];
    if (k === 'part' && name) return [{ key: 'teammate.thread.why.part', params: { part: name } }];
    if (k === 'taken' && date) return [{ key: 'teammate.thread.why.taken', date }];
    return Object.hasOwn(PLAIN, k) ? [{ key: PLAIN[k]! }] : [];
  });
  // The name says it already.
  const isInName = why.every(({ k }) => k === 'name');
  // A period only joins other reasons and is never one by itself. A content match in "Lease
  // 2024-03.pdf" gains "it's for Mar 2024"; with no clause so far, nothing is added.
  if (clauses.length && period && !isInName) {
    clauses.push({ key: 'teammate.thread.why.period', params: { period } });
  }
  // Unlike the period, this may be the only reason. It holds just for a sending to this thread's
  // own person, and not if the record is marked as changed or older.
  if (sent && sent.to === asker && !sent.changed && !sent.older)
    clauses.push({ key: 'teammate.thread.why.sent', date: sent.at });
  return clauses;
}

function quoted(words: readonly string[], t: Translate, locale: string): string {
  return wordList(
    words.map((text) => t('teammate.quote', { text })),
    locale,
  );
}

function capital(text: string, locale: string): string {
  // Destructuring takes a whole code point, so a letter stored as two UTF-16 units is not cut in
  // half; `letter.length` then skips both.
  const [letter = ''] = text;
  return letter.toLocaleUpperCase(locale) + text.slice(letter.length);
}

function longDate(date: string, locale: string): string {
  const at = new Date(date);
  // An unreadable date is shown as it came, since formatting it would throw.
  if (Number.isNaN(at.getTime())) return date;
  try {
    return at.toLocaleDateString(locale, { dateStyle: 'long' });
  } catch {
    // A malformed language tag makes the formatter throw; the first ten characters of an ISO time
    // are its day, as in "2024-03-03".
    return date.slice(0, 10);
  }
}
