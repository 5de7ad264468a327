// How much a rule is about, has done, and would have done.
import { formatNumber } from '../../../core/words/figures.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { PreviewTick, RulesActivity, StandingRule } from '../client/types.ts';
import type { RuleDraft } from '../reading/rule-draft.ts';
import { counted } from './word-pieces.ts';

/** The sentence around a number that counts up while the preview runs. */
export interface Headline {
  pre: string;
  post: string;
  n: number;
}

/** No text has one. */
const GAP = '\0';

export function previewHeadline(
  t: Translate,
  locale: string,
  { effect }: Pick<RuleDraft, 'effect'>,
  tick: PreviewTick | null,
): Headline {
  const n = tick?.matched ?? 0;
  const asks = tick?.asksLookedAt ?? tick?.total ?? 0;
  const sentence = counted({ t, locale }, `teammate.w3.ruleux.preview.${effect}`, n, {
    n: GAP,
    ...(effect === 'auto' && { asks: formatNumber(asks, locale) }),
  });
  const [pre = '', post = ''] = sentence.split(GAP);
  return { pre, post, n };
}

/** Empty when there were no asks to tell anything by. */
export function ruleCountLine(
  t: Translate,
  locale: string,
  { effect, count: n = 0, asks = n }: Pick<StandingRule, 'effect' | 'count' | 'asks'>,
): string {
  if (effect !== 'auto') return counted({ t, locale }, 'teammate.w3.ruleux.card.onCount', n);
  const of = Math.max(n, asks);
  return of > 0
    ? counted({ t, locale }, 'teammate.w3.ruleux.card.onAsks', n, { asks: formatNumber(of, locale) })
    : '';
}

export function activityLine(t: Translate, locale: string, activity: RulesActivity): string {
  const parts = (
    [
      ['auto', activity.autoSent],
      ['held', activity.held],
      ['asked', activity.askedYou],
    ] as const
  ).flatMap(([name, n]) => (n > 0 ? counted({ t, locale }, `teammate.w3.ruleux.activity.${name}`, n) : []));
  return parts.length > 0
    ? t('teammate.w3.ruleux.activity.today', { parts: parts.join(' · ') })
    : t('teammate.w3.ruleux.activity.none');
}
