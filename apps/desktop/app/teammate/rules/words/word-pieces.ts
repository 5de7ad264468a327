// What the sentences about rules are put together from.
import { formatNumber } from '../../../core/words/figures.ts';
import { toBcp47 } from '../../../core/words/locales.ts';
import type { TextParameters, Translate } from '../../../core/words/translate.ts';

/** The texts and the language of the person. */
export interface Words {
  t: Translate;
  locale: string;
}

/** "invoices, receipts, or contracts". */
export function anyOf(phrases: readonly string[], locale: string): string {
  try {
    return new Intl.ListFormat(toBcp47(locale), { type: 'disjunction' }).format(phrases);
  } catch {
    return phrases.join(' / ');
  }
}

export function plural(count: number, locale: string): Intl.LDMLPluralRule {
  return new Intl.PluralRules(toBcp47(locale)).select(count);
}

/** The text for a number of things. Languages without a text of their own read English, which knows two forms. */
export function counted({ t, locale }: Words, key: string, count: number, more: TextParameters = {}): string {
  const parameters = { n: formatNumber(count, locale), ...more };
  const english = t(`${key}.${count === 1 ? 'one' : 'other'}`, parameters);
  return t(`${key}.${plural(count, locale)}`, { ...parameters, defaultValue: english });
}

export function capFirst(sentence: string, locale: string): string {
  const [first = ''] = sentence;
  return first.toLocaleUpperCase(toBcp47(locale)) + sentence.slice(first.length);
}
