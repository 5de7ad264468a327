import type { RuleContext, RuleEffect, RuleWho } from '../rule-draft.ts';
import type { RuleLanguage } from '../words/language.ts';

/** What the readers of a clause know of it. */
export interface ClauseReader {
  /** Folded, with bars in place of the words that speak of asking. */
  clause: string;
  /** The whole text. */
  typed: string;
  effect: RuleEffect;
  language: RuleLanguage;
  context: RuleContext;
  /** Of the clause before. */
  previous: RuleWho | null;
}
