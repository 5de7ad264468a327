import { EN } from './en.ts';
import type { RuleLanguage } from './language.ts';
import { VI } from './vi.ts';

/** In this order: no English sentence says what only a Vietnamese one does. */
const LANGUAGES: readonly RuleLanguage[] = [VI, EN];

/** Of the words by which rules are said; undefined when there are none. */
export function ruleLanguage(text: string): RuleLanguage | undefined {
  return LANGUAGES.find(({ freed, unasked, asks, refuses, always }) =>
    [freed, unasked, asks, refuses, always].some((cue) => text.search(cue) >= 0),
  );
}

export function languageOf(text: string): RuleLanguage {
  return ruleLanguage(text) ?? EN;
}
