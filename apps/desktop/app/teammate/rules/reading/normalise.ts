// Brings a draft within the limits that hold for every kept rule: none that sends by itself names private papers or reaches
// people outside, and only what can be told for certain is locked.
import { clampCap } from '#shared/teammate/standing/daily-cap.ts';
import { SENSITIVE_TOPICS } from '#shared/teammate/standing/topics.ts';
import type { RuleDraft, RuleWhat } from './rule-draft.ts';

/** A new draft. Normalising it again changes nothing. */
export function normaliseDraft(draft: RuleDraft): RuleDraft {
  return draft.effect === 'auto' ? sending(draft) : keeping(draft);
}

/** Folders, kinds and the words of a title can be told for certain, and so can "any file". Topics can't. */
export function isDeterministic({ topics }: RuleWhat): boolean {
  return topics.length === 0;
}

function sending({ lockAsked: _, dropped: before = [], ...draft }: RuleDraft): RuleDraft {
  const { topics } = draft.what;
  const dropped = [...new Set([...before, ...topics.filter((topic) => SENSITIVE_TOPICS.has(topic))])];
  return {
    ...draft,
    who: draft.who.kind === 'anyone' ? { kind: 'team' } : draft.who,
    what: { ...draft.what, topics: topics.filter((topic) => !SENSITIVE_TOPICS.has(topic)) },
    dailyCap: clampCap(draft.dailyCap),
    hard: false,
    ...(dropped.length > 0 && { dropped }),
  };
}

function keeping({ dropped = [], dailyCap: _, lockAsked, ...draft }: RuleDraft): RuleDraft {
  const what = { ...draft.what, topics: [...new Set([...draft.what.topics, ...dropped])] };
  const wantsLock = draft.effect === 'lock' || lockAsked === true;
  const isLock = wantsLock && isDeterministic(what);
  return {
    ...draft,
    effect: isLock ? 'lock' : 'hold',
    what,
    hard: isLock,
    ...(wantsLock && !isLock && { lockAsked: true as const }),
  };
}
