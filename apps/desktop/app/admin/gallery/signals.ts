// What speaks against a page, in words. A signal's code is its kind, ":" and what it is about.
import type { PageSignal } from '#shared/service/admin/gallery.ts';

/**
 * A Map and not an object, because the keys looked up come out of signal codes: a plain object
 * would also answer to names such as "constructor".
 */
const AREA = new Map([
  ['earn-money', 'earning money'],
  ['banking', 'banking'],
  ['payments', 'payments'],
  ['crypto', 'crypto'],
  ['betting', 'betting'],
  ['credentials', 'logging in'],
]);

/**
 * Areas missing here fall back to `areaWords`, so "input:betting" reads "Asks for betting".
 */
const ASKS_FOR = new Map([
  ['credentials', 'a password or code'],
  ['payments', 'card details'],
  ['banking', 'bank account details'],
  ['crypto', 'a wallet secret'],
]);

const WORDING = new Map([
  ['earn-money', 'Earn-money wording'],
  ['money-rate', 'Money claim'],
  ['banking', 'Account-security wording'],
  ['payments', 'Payment wording'],
  ['crypto', 'Crypto pitch wording'],
  ['betting', 'Betting wording'],
]);

/** The gravest first. */
const KINDS = ['input', 'phrase', 'title', 'dense', 'mix'];

/**
 * "phrase:money-rate" with the evidence " $500 a day " becomes "Money claim: “$500 a day”".
 * Without evidence, `quoted` is empty and adds nothing. An unknown kind shows its raw code.
 */
export function describeSignal(code: string, evidence?: string | null): string {
  const [kind, rest = ''] = code.split(':');
  const term = evidence?.trim() ?? '';
  const quoted = term && `: “${term}”`;
  switch (kind) {
    case 'input':
      return `Asks for ${ASKS_FOR.get(rest) ?? areaWords(rest)}`;
    case 'phrase':
      return (WORDING.get(rest) ?? `${areaWords(rest)} wording`) + quoted;
    case 'title':
      return `Title is about ${areaWords(rest)}${quoted}`;
    case 'dense':
      return `Mostly about ${areaWords(rest)}${term && ` (${term})`}`;
    case 'mix':
      return `Mentions ${listed(rest.split('+').filter(Boolean).map(areaWords))}${quoted}`;
    default:
      return code + quoted;
  }
}

/**
 * Sorts a copy, by kind and then by code.
 */
export function sortSignals(signals: readonly PageSignal[]): PageSignal[] {
  return signals.toSorted((a, b) => rank(a) - rank(b) || a.code.localeCompare(b.code));
}

/**
 * Unknown kinds get 5, one more than "mix", and so come last.
 */
function rank({ code }: PageSignal): number {
  const at = KINDS.indexOf(code.split(':')[0]!);
  return at < 0 ? KINDS.length : at;
}

/**
 * An area without an entry is still readable: "gift-cards" gives "gift cards".
 */
function areaWords(area: string): string {
  return AREA.get(area) ?? area.replaceAll('-', ' ');
}

/**
 * Three words give "a, b and c", one stands alone, none gives an empty text.
 */
function listed(words: readonly string[]): string {
  return words.length < 2 ? words.join('') : `${words.slice(0, -1).join(', ')} and ${words.at(-1)}`;
}
