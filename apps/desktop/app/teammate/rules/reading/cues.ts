// By which words a sentence is a rule, and what the rule does. Files go by themselves only where the words say so plainly,
// and where they say two things, the stricter one holds.
import type { RuleEffect } from './rule-draft.ts';
import type { RuleLanguage } from './words/language.ts';
import { ruleLanguage } from './words/languages.ts';

export function hasRuleCue(text: string): boolean {
  return ruleLanguage(text) !== undefined;
}

export interface SaidEffect {
  effect: RuleEffect;
  /** The clause, as long as it was, with bars in place of the words that speak of asking. */
  rest: string;
}

/** Stands in place of "needn't ask": before it is whoever needn't. */
export const UNASKED = '=';

/** With `follows`, the clause may lean on the one before it: "…, but not contracts". */
export function effectOf(clause: string, language: RuleLanguage, follows = false): SaidEffect | null {
  const { freed, unasked, asks, refuses, negates, conditions, always, reports, butNot, butNever } = language;
  const unbidden = barred(clause, unasked, UNASKED);
  const rest = barred(unbidden, freed);
  const says = (cue: RegExp): boolean => cue.test(rest);
  const effect = ((): RuleEffect | null => {
    const isNegated = negates.test(barred(rest, conditions));
    // "Never send … without asking me" turns the sending, and asks.
    if (rest !== unbidden && isNegated) return 'hold';
    if (says(refuses)) return says(asks) || says(always) ? 'hold' : 'lock';
    if (says(asks)) return 'hold';
    if (rest !== clause || says(always)) {
      // "Ben gets contracts, not automatically".
      if (isNegated) return 'hold';
      return unbidden === clause && reports.test(clause) ? null : 'auto';
    }
    if (follows && butNever.test(rest)) return 'lock';
    return follows && butNot.test(rest) ? 'hold' : null;
  })();
  return effect && { effect, rest };
}

/** The text, as long as it was, with bars in place of what matches. */
export function barred(text: string, pattern: RegExp, bar = '|'): string {
  return text.replace(pattern, (match) => bar.repeat(match.length));
}
