// An example of a rule is there to be typed: it stands in a language in which rules are read, which may not be the person's own.
import { type TextParameters, translate } from '../../../core/words/translate.ts';

/** Those of `rules/reading/words`. */
const READ = ['en', 'vi'];

export function readsRulesIn(locale: string): boolean {
  return READ.includes(locale);
}

export function ruleExample(locale: string, key: string, parameters?: TextParameters): string {
  return translate(readsRulesIn(locale) ? locale : 'en', key, parameters);
}
