// Whether something that is said is a rule already.
import { collapseTopics } from '#shared/teammate/standing/topics.ts';
import type { StandingRule } from '../client/types.ts';
import type { RuleDraft, RuleWho } from '../reading/rule-draft.ts';

type Said = Pick<RuleDraft, 'effect' | 'who' | 'what'>;

/** The first rule that says the same of the same files. */
export function sameRuleAs(draft: Said, rules: readonly StandingRule[]): StandingRule | null {
  const wanted = said(draft);
  return rules.find((rule) => said(rule) === wanted) ?? null;
}

function said({ effect, who, what: { topics, folders, kinds, keywords } }: Said): string {
  return JSON.stringify([
    effect,
    who.kind,
    setOf(idsOf(who)),
    ...[collapseTopics(topics), folders, kinds, keywords].map(setOf),
  ]);
}

function idsOf(who: RuleWho): readonly string[] {
  return 'ids' in who ? who.ids : [];
}

function setOf(values: readonly string[]): string {
  return [...new Set(values)].sort().join('|');
}
