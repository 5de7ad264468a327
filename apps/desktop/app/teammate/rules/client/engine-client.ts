// The rules screens' client over the computer's own program: it writes drafts as rules, and reads what comes back with the names
// of this moment.
import type { EngineRule, NewGrant, RulePatch } from '#shared/teammate/standing/engine-records.ts';
import { openQuestion } from '../reading/open-question.ts';
import { parseRule } from '../reading/parse-rule.ts';
import type { RuleContext, RuleDraft } from '../reading/rule-draft.ts';
import type { RulesDialect } from './dialect.ts';
import { nameBook } from './name-book.ts';
import {
  activityFromEngine,
  autoFromEngine,
  heldFromEngine,
  listIn,
  ruleFromEngine,
  suggestionFromEngine,
  tickFromEngine,
} from './read-records.ts';
import { RulesError } from './refusals.ts';
import type { RulesClient } from './types.ts';
import { ruleToEngine } from './write-records.ts';

/**
 * Turns each action of the rules screens into one or more verbs sent through the dialect, and
 * passes what comes back through the readers before a screen sees it. Drafts go the other way:
 * they are checked for open questions, then written in the engine's form. No rules are stored
 * here, so a caller lists again to see a change. Parsing text is the one action that stays local
 * and sends no verb.
 */
export interface EngineClientOptions {
  names(): RuleContext;
  /** Hears when something may be another one. */
  onChange(hear: () => void): () => void;
}

export function engineClient(
  { add, call }: RulesDialect,
  { names, onChange }: EngineClientOptions,
): RulesClient {
  // Called at each use rather than kept, so a name learned after the client was made shows up in
  // the next record read.
  const book = () => nameBook(names());

  return {
    kind: 'engine',
    parse: async (text, ctx) => parseRule(text, ctx),
    async *preview(draft) {
      const previewId = crypto.randomUUID();
      const rule = ruleToEngine(draft, 'said', book());
      // The same previewId goes with each call, and the rule is written only once, before the
      // loop. Calls follow one another until a tick says done; a caller that stops iterating stops
      // the calls too.
      for (let isDone = false; !isDone; ) {
        const tick = tickFromEngine(await call('preview', { previewId, rule }), book());
        if (!tick) throw new RulesError('BAD_ANSWER');
        yield tick;
        isDone = tick.done;
      }
    },
    list: async () => read(await call('list'), (rule) => ruleFromEngine(rule, book())),
    async save(drafts, origin) {
      // All drafts are checked before the first is sent, so one open draft among three means that
      // none is added.
      drafts.forEach(refuseOpen);
      const rules = drafts.map((draft) => ruleToEngine(draft, origin, book()));
      return read(await add(rules, origin), (rule) => ruleFromEngine(rule, book()));
    },
    async update(id, { on, dailyCap, draft, reopenedTo }) {
      if (draft) refuseOpen(draft);
      // Only fields that were given enter the patch. The test is against undefined, so on: false
      // and dailyCap: 0 are still sent.
      const patch: RulePatch = {
        ...(on !== undefined && { enabled: on }),
        ...(dailyCap !== undefined && { dailyCap }),
        ...(reopenedTo !== undefined && { reopenedTo }),
        ...(draft && { rule: ruleToEngine(draft, 'said', book()) }),
      };
      return ruleFromEngine(await call('update', { id, patch }), book());
    },
    remove: async (id) => void (await call('remove', { id })),
    restore: async (id) => void (await call('restore', { id })),
    suggestions: async () => read(await call('suggestions'), (one) => suggestionFromEngine(one, book())),
    answer: async (id, answer) => void (await call('answer', { id, answer })),
    held: async () => read(await call('held'), (one) => heldFromEngine(one, book())),
    autoSent: async () => read(await call('sent'), (one) => autoFromEngine(one, book())),
    sendAnyway: async (targetId, ref) =>
      void (await call('send-anyway', { targetId, ...(ref !== undefined && { ref }) })),
    notNow: async (targetId) => void (await call('not-now', { targetId })),
    async stopRule(id, targetId) {
      // Object() turns a null answer into an empty object, and whatever isn't 'waiting' counts as
      // 'here'.
      const { reach } = Object(await call('stop', { id, ...(targetId && { targetId }) }));
      return reach === 'waiting' ? 'waiting' : 'here';
    },
    withdraw: async (targetId) => (await call('withdraw', { targetId })) === true,
    wrong: async (targetId) => void (await call('wrong', { targetId })),
    activity: async () => activityFromEngine(await call('activity')),
    subscribe: onChange,
    async remember(input) {
      const grant = { ...input } as NewGrant;
      return ruleFromEngine((await call('remember', grant)) as EngineRule, book());
    },
  };
}

/** Nothing is kept that leaves open what it is about. */
export function refuseOpen(draft: RuleDraft): void {
  if (openQuestion(draft)) throw new RulesError('OPEN_QUESTION');
}

/**
 * Unreadable records drop out instead of failing the list: a reader's null becomes an empty array,
 * which flatMap removes.
 */
function read<T>(records: unknown, reader: (record: unknown) => T | null): T[] {
  return listIn(records).flatMap((record) => reader(record) ?? []);
}
