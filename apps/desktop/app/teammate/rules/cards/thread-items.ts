// What the rules add to a thread: what was said there, what was just sent and could go by itself, what a rule has kept; in one's
// own thread also what is suggested.
import type { ExtContext } from '../../thread/extensions/extension.ts';
import type { TeammateThread, ThreadExtItem } from '../../thread/view-model/thread.ts';
import { time } from '../../thread/view-model/waiting.ts';
import { rulesStore } from '../client/rules-client.ts';
import type { RuleSuggestion } from '../client/types.ts';
import { type CardTeam, offerPending } from '../remember/remember-card.ts';
import { rememberStore } from '../remember/remember-store.ts';
import { saidStore } from '../said/said-store.ts';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { extThreadOf } from '../words/ext-thread.ts';
import { batchSuggestions, readNudgePrefs } from '../words/pacing.ts';
import { starterRemaining } from '../words/starter-left.ts';
import { answeredStore } from './answered-store.ts';

export type RuleItem = { key: string; at: number } & (
  | { type: 'rule-said'; said: string }
  | { type: 'rule-offer' | 'rule-held' | 'rule-back'; target: string }
  | { type: 'rule-starter' | 'rule-suggestion'; suggestion: RuleSuggestion; isNudge?: boolean }
  | { type: 'rule-digest'; list: RuleSuggestion[] }
);

export function threadItems(thread: TeammateThread, { now }: Pick<ExtContext, 'now'>): ThreadExtItem[] {
  const { key, kind, askingDevice } = extThreadOf(thread);
  const isOwn = kind === 'self' && !askingDevice;
  const said = saidStore
    .get()
    .filter(({ threadKey, state }) => threadKey === key && state !== 'dropped')
    .map(({ id, at }): RuleItem => ({ type: 'rule-said', key: `rule:${id}`, at, said: id }));
  return [...said, ...askItems(thread), ...(isOwn ? suggested(now) : [])];
}

/** What of it is known about the team of an ask. */
export function cardTeam(workspaceId: string): CardTeam | undefined {
  return teamSwitchStore.get().teams.find(({ id, personal }) => id === workspaceId && !personal);
}

function askItems({ received, kind }: TeammateThread): RuleItem[] {
  if (kind === 'self') return [];
  const { held, auto } = rulesStore().get();
  // Whoever has just said that a file shouldn't have gone to somebody by itself doesn't want more to go so.
  const regretted = new Set(auto.filter(({ state }) => state === 'wrong').map((sent) => sent.requesterId));
  const offered = received
    .filter(({ target: { status }, requester }) => {
      const hasGone = status === 'SENT' || status === 'APPROVED';
      return hasGone && !regretted.has(requester.userId);
    })
    .filter(({ workspaceId, target }) => offerPending(target.id, cardTeam(workspaceId)))
    .map(({ target }) => rememberStore.sentFor(target.id)!);
  // One question at a time: about what was sent last.
  const asked = offered.sort((a, b) => b.at - a.at)[0]?.targetId;
  const heldBy = new Map(held.map((ask) => [ask.targetId, ask]));
  // A file that isn't with them after all has no row of its own any more.
  const back = new Map(
    auto
      .filter(({ state }) => state === 'withdrawn' || state === 'stopped')
      .map((sent) => [sent.targetId, sent]),
  );
  return received.flatMap(({ target: { id, decidedAt } }): RuleItem[] => {
    const send = rememberStore.sentFor(id);
    const isMade = rememberStore.answerFor(id)?.kind === 'made';
    if (send && (isMade || id === asked)) {
      // Below the file that has gone.
      const at = Math.max(send.at, decidedAt ? time(decidedAt) : 0) + 1;
      return [{ type: 'rule-offer', key: `rule:offer:${id}`, at, target: id }];
    }
    const taken = back.get(id);
    if (taken) return [{ type: 'rule-back', key: `rule:back:${id}`, at: taken.at + 1, target: id }];
    const kept = heldBy.get(id);
    if (!kept || kept.state === 'sent') return [];
    return [{ type: 'rule-held', key: `rule:held:${id}`, at: kept.at + 1, target: id }];
  });
}

function suggested(now: number): RuleItem[] {
  const { suggestions, rules } = rulesStore().get();
  const { nudge, digest, applied } = batchSuggestions(suggestions, { ...readNudgePrefs(), now });
  const one = (suggestion: RuleSuggestion, type: 'rule-starter' | 'rule-suggestion' = 'rule-suggestion') => {
    const { id, at } = suggestion;
    return { type, key: `rule:suggestion:${id}`, at, suggestion } satisfies RuleItem;
  };
  const first = suggestions.find(({ kind }) => kind === 'starter');
  const left = first && starterRemaining(first, rules);
  const open = [...(nudge ? [nudge] : []), ...applied];
  const answered = [...answeredStore.get().values()]
    .map(({ suggestion }) => suggestion)
    .filter(({ id }) => !open.some((shown) => shown.id === id));
  const at = Math.max(...digest.map((suggestion) => suggestion.at));
  return [
    ...(left ? [one(left, 'rule-starter')] : []),
    ...open.map((suggestion) => ({ ...one(suggestion), isNudge: suggestion === nudge })),
    ...answered.map((suggestion) => one(suggestion)),
    ...(digest.length > 0 ? [{ type: 'rule-digest', key: 'rule:digest', at, list: digest } as const] : []),
  ];
}
