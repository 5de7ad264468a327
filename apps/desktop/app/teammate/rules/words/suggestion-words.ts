// What is suggested, and what is said of an ask that a rule has held.

import { formatNumber } from '../../../core/words/figures.ts';
import { wordList } from '../../../core/words/lists.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { RuleSuggestion } from '../client/types.ts';
import { coveredPhrase } from './rule-words.ts';
import { counted } from './word-pieces.ts';

/** The private papers that a starter counts. */
export const PAPER_KINDS = ['id', 'pay', 'medical'] as const;

/**
 * Picks the sentence by kind and fills it from the evidence, where missing numbers read as 0 and
 * missing names as empty text. What the draft covers is worded by coveredPhrase, as for rules.
 */
export function suggestionLine(
  t: Translate,
  locale: string,
  { kind, draft, evidence }: RuleSuggestion,
): string {
  const { times = 0, files = 0, person = '', folder = '' } = evidence;
  const what = coveredPhrase(t, locale, draft);
  switch (kind) {
    case 'loosen':
      return t('teammate.w3.ruleux.suggest.loosen', {
        name: firstOf(person),
        times: formatNumber(times, locale),
        what,
      });
    case 'make-rule':
      return t('teammate.w3.ruleux.suggest.makeRule', { times: formatNumber(times, locale), what });
    case 'tighten':
      // Goes through counted because the number of files decides the plural form; the texts above
      // take their number as a plain parameter.
      return counted({ t, locale }, 'teammate.w3.ruleux.suggest.tighten', files, { what, folder });
    case 'starter':
      return t('teammate.w3.ruleux.starter.title');
  }
}

export interface HeldLines {
  title: string;
  declined: string;
  /** What the asker sees of it. */
  asker: string;
}

/**
 * A requester that is null, missing or only blanks leads to the texts without a name.
 */
export function heldLines(t: Translate, requester: string | null | undefined): HeldLines {
  const name = firstOf((requester ?? '').trim());
  // With a name, 'title' reads held.title; without one, held.titleAny. So each key of HeldLines
  // needs both texts.
  const line = (which: keyof HeldLines): string =>
    name ? t(`teammate.w3.ruleux.held.${which}`, { name }) : t(`teammate.w3.ruleux.held.${which}Any`);
  return { title: line('title'), declined: line('declined'), asker: line('asker') };
}

/** Such papers are there, the most frequent ones first. */
export function starterHoldDetail(
  t: Translate,
  locale: string,
  kinds: Readonly<Record<string, number>> = {},
): string {
  // Only the kinds in PAPER_KINDS count, and a missing one is 0. With { pay: 5, id: 2 }, medical
  // drops out and pay comes before id; equal counts keep the order of PAPER_KINDS.
  const found = PAPER_KINDS.map((kind) => ({ kind, n: kinds[kind] ?? 0 }))
    .filter(({ n }) => n > 0)
    .sort((a, b) => b.n - a.n);
  // Covers the default {} too, so the list below has at least one phrase.
  if (found.length === 0) return t('teammate.w3.ruleux.starter.none');
  const phrases = found.map(({ kind, n }) =>
    counted({ t, locale }, `teammate.w3.ruleux.starter.kind.${kind}`, n),
  );
  return t('teammate.w3.ruleux.starter.like', { list: wordList(phrases, locale) });
}
