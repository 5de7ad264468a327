// What is left to suggest of the first rules, once some of it was said in other ways.
import { expandTopics } from '#shared/teammate/standing/topics.ts';
import type { RuleSuggestion, StandingRule } from '../client/types.ts';
import type { RuleDraft, RuleWhat, RuleWho } from '../reading/rule-draft.ts';

export function starterRemaining(
  suggestion: RuleSuggestion,
  rules: readonly StandingRule[],
): RuleSuggestion | null {
  const { lines = [], evidence } = suggestion;
  const hasFiles = (evidence.files ?? 0) > 0 || lines.some(({ count }) => count > 0);
  const left = lines.filter((line) => !rules.some((rule) => covers(rule, line)));
  const [first] = left;
  if (!hasFiles || !first) return null;
  if (left.length === lines.length) return suggestion;
  const { count: _, ...draft } = first;
  return { ...suggestion, lines: left, draft };
}

/** The rule does all that the draft says. A lock keeps what a hold would keep. */
export function covers(rule: StandingRule, draft: RuleDraft): boolean {
  const isAsStrict = rule.effect === draft.effect || (rule.effect === 'lock' && draft.effect === 'hold');
  return rule.on && isAsStrict && coversWho(rule.who, draft.who) && coversWhat(rule, draft);
}

function coversWho(who: RuleWho, asked: RuleWho): boolean {
  if (who.kind === 'anyone') return true;
  if (who.kind !== asked.kind) return false;
  if (who.kind === 'team') return true;
  // A rule for firms without a name is for all of them.
  const isForAll = who.kind === 'firm' && who.ids.length === 0;
  return isForAll || ('ids' in asked && asked.ids.length > 0 && asked.ids.every((id) => who.ids.includes(id)));
}

/** Of a rule that sends all lists must agree, so each must be as wide. Of one that keeps any list is enough. */
function coversWhat({ effect, what }: StandingRule, { what: asked }: RuleDraft): boolean {
  const lists = Object.keys(asked) as (keyof RuleWhat)[];
  const has = (list: keyof RuleWhat): boolean => {
    const known = list === 'topics' ? expandTopics(what.topics) : what[list];
    const wanted = list === 'topics' ? expandTopics(asked.topics) : asked[list];
    return wanted.every((one) => known.includes(one));
  };
  if (lists.every((list) => what[list].length === 0)) return true;
  if (effect !== 'auto') return lists.some((list) => asked[list].length > 0) && lists.every(has);
  return lists.every((list) => what[list].length === 0 || (asked[list].length > 0 && has(list)));
}
