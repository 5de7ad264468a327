// Which beliefs a sentence speaks of: those whose ids it cites, else those whose lens it looks through.
import type { Belief, Category } from '#shared/service/growth/kelvora.ts';

export interface References {
  refs: ReadonlySet<string>;
  /** The one that the sentence is about, when there is one. */
  subject: string | null;
}

/** The beginning of an id. */
const CITED = /\b[0-9a-f]{8}\b/g;

/**
 * Each category has one row, so a lens adds at most one belief however many of its words occur.
 */
const LENSES: readonly [words: RegExp, category: Category][] = [
  [
    /\b(?:pric(?:e|es|ing|ed)|pay(?:s|ing)?|paid|charg(?:e|es|ing)|revenue|willing to pay|discounts?)\b/i,
    'PRICING',
  ],
  [
    /\b(?:retention|retain(?:s|ed)?|churn(?:s|ed)?|renew(?:s|al|als|ed)?|com(?:e|es|ing) back|cancel\w*)\b/i,
    'RETENTION',
  ],
  [/\b(?:onboarding|activat\w+|first (?:week|day|session|use)|set ?up|sign(?:ing)? up)\b/i, 'ACTIVATION'],
  [/\b(?:acquisition|acquir\w+|channels?|ads?|advertis\w+|word of mouth|referrals?)\b/i, 'ACQUISITION'],
  [/\b(?:competit\w+|alternatives?|incumbents?|switch(?:es|ed|ing)?|spreadsheets?)\b/i, 'COMPETITION'],
  [/\b(?:problems?|pains?|frustrat\w+|struggl\w+)\b/i, 'PROBLEM'],
  [/\b(?:value|benefits?|outcomes?|sav(?:e|es|ed|ing) (?:time|money|hours))\b/i, 'VALUE'],
  [/\b(?:customers?|buyers?|audience|segments?|founders|teams|who (?:buys|uses))\b/i, 'CUSTOMER'],
];

/**
 * Citations win outright: once one of them fits a belief, the words of the sentence no longer
 * count. Only a sentence without such a citation is read through the lenses.
 */
export function referencedIn(sentence: string, beliefs: readonly Belief[]): References {
  // An eight-digit number that begins no belief's id, such as an order number, drops out here.
  const cited = (sentence.match(CITED) ?? []).flatMap((short) =>
    firstId(beliefs, ({ id }) => id.startsWith(short)),
  );
  if (cited.length > 0) {
    const refs = new Set(cited);
    // The set has merged repeated citations, so one belief cited twice is still the subject.
    return { refs, subject: refs.size === 1 ? cited[0]! : null };
  }
  const seen = LENSES.flatMap(([words, lens]) => {
    const at = sentence.search(words);
    // A match at the very start gives 0, so only a negative position means that the lens is
    // absent.
    return at < 0 ? [] : firstId(beliefs, ({ category }) => category === lens).map((id) => ({ id, at }));
  });
  const [first] = seen.toSorted((a, b) => a.at - b.at);
  // The earliest lens names the subject, but three or more make the sentence too broad to have
  // one.
  return { refs: new Set(seen.map(({ id }) => id)), subject: (seen.length < 3 && first?.id) || null };
}

/**
 * An array rather than a belief or nothing, so that `flatMap` drops the misses. Where several
 * beliefs fit, the caller's order decides.
 */
function firstId(beliefs: readonly Belief[], isMeant: (belief: Belief) => boolean): string[] {
  const found = beliefs.find(isMeant);
  return found ? [found.id] : [];
}
