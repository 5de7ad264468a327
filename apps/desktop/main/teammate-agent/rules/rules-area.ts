// What windows ask about standing rules: the verbs of "w3:rules:…".

import { randomUUID } from 'node:crypto';
import { errCode } from '#shared/crypto/err-code.ts';
import { isId } from '#shared/teammate/patterns.ts';
import { ruleForPath } from '#shared/teammate/rules/decide.ts';
import { autoGrant } from '#shared/teammate/rules/rule-tests.ts';
import { clampCap } from '#shared/teammate/standing/daily-cap.ts';
import {
  type EngineHeldAsk,
  type EngineRule,
  type EngineSentFile,
  type NewEngineRule,
  RULES_AREA,
  RULES_CHANGED,
  type RulesVerbs,
  type StopReach,
} from '#shared/teammate/standing/engine-records.ts';
import { FOLDER_SWITCH } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { Verbs } from '../areas.ts';
import type { JournalEntry } from './ask-journal.ts';
import { changedHere } from './between-computers.ts';
import { keepGrant } from './grants.ts';
import { previews, topicOf } from './preview.ts';
import { isSameRule } from './rule-book.ts';
import { grantIn, ruleIn } from './rule-in.ts';
import { withReopened } from './standing-rules.ts';
import { asRule, makeSuggestions } from './suggest.ts';
import { noteFetched, withdrawSent } from './withdraw.ts';

/** Each takes what a window has sent. */
type Answers = {
  [Verb in keyof RulesVerbs]: (
    given: unknown,
  ) => ReturnType<RulesVerbs[Verb]> | Promise<ReturnType<RulesVerbs[Verb]>>;
};

const TOLD_MS = 30 * 24 * 3600_000;
const TAKEN_BACK: readonly JournalEntry['state'][] = ['withdrawn', 'stopped'];

export async function rulesVerbs(core: AgentCore): Promise<Verbs> {
  const { book, journal, others } = core.rules;
  const trying = previews(core);
  const suggestions = await makeSuggestions(core, { previews: trying, add, placed });
  book.onChange(() => core.tell(RULES_AREA, { type: RULES_CHANGED }));

  async function add(wanted: readonly NewEngineRule[]): Promise<{ rules: EngineRule[]; added: string[] }> {
    const rules: EngineRule[] = [];
    for (const rule of wanted)
      rules.push(await placed({ ...asRule(rule), id: randomUUID(), createdAt: Date.now() }));
    const known = rules.map((rule) => book.list().find((one) => isSameRule(one, rule)));
    const added = rules.filter((_, at) => !known[at]);
    if (added.length > 0) await book.add(added);
    // What was said last holds, also for a team that a folder was closed to before.
    for (const [at, rule] of known.entries()) {
      const before = rule && book.find(rule.id);
      if (!before) continue;
      const { closed, closedTo, ...whole } = before;
      await book.replace({ ...whole, enabled: true, dailyCap: rules[at]!.dailyCap });
    }
    for (const rule of added) void countFor(rule);
    return {
      rules: rules.map((rule, at) => book.find(known[at]?.id) ?? rule),
      added: rules.map(({ id }, at) => known[at]?.id ?? id),
    };
  }

  /** For the team: the teams of this moment. Whoever joins one of them later gets it, too; a team that is made tomorrow doesn't. */
  async function placed(rule: EngineRule): Promise<EngineRule> {
    if (rule.scope.kind !== 'team' || rule.effect !== 'auto') return rule;
    const config = await core.service?.ask('GET /teammate/config', {});
    const teams = (config?.workspaces ?? []).filter(({ kind }) => kind === 'STANDARD');
    return { ...rule, scope: { kind: 'team', ids: teams.map(({ workspaceId }) => workspaceId) } };
  }

  async function countFor(rule: EngineRule): Promise<void> {
    try {
      const [tick] = await trying.whole([rule]);
      const { matched, asksLookedAt } = tick!;
      await book.change(rule.id, { count: matched, ...(asksLookedAt !== undefined && { asks: asksLookedAt }) });
    } catch (error) {
      if (!core.ended.aborted) core.log.warn('[rules] not counted', { code: errCode(error) });
    }
  }

  const entryOf = (given: unknown): JournalEntry => {
    const entry = journal.find(field(given, 'targetId'));
    if (!entry) throw new AgentError('NO_ASK', 404);
    return entry;
  };

  /** The computer that has made a rule of this one shows it, too. */
  const tellState = (id: unknown): void => {
    const rule = book.find(id);
    if (rule) void others.tellState(rule).catch(() => {});
  };

  const livesElsewhere = ({ grant }: EngineRule) => grant !== undefined && grant.deviceId !== core.device.id;

  /** Answers how far it has come. A folder's own switch is one of the rules, too, as far as sent files know. */
  async function turnOff(ruleId: unknown, entry?: JournalEntry): Promise<StopReach> {
    if (ruleId === FOLDER_SWITCH) {
      const folder = entry && ruleForPath(core.folders.list(), entry.file.path);
      if (!folder || !autoGrant(folder, entry.ask.workspaceId)) return 'here';
      const autoTeams = folder.autoTeams!.filter((id) => id !== entry.ask.workspaceId);
      await core.folders.update(folder.path, { autoTeams });
      return 'here';
    }
    const rule = book.find(ruleId);
    if (rule && livesElsewhere(rule)) return (await others.stop(rule)) ? 'here' : 'waiting';
    const off = await book.change(ruleId, { enabled: false });
    if (off) void others.tellState(off).catch(() => {});
    return 'here';
  }

  const told = (came: JournalEntry['came']): JournalEntry[] =>
    journal
      .entries()
      .filter((entry) => entry.came === came && entry.state !== 'over' && Date.now() - entry.at < TOLD_MS);

  const answers: Answers = {
    add(given) {
      const rules = field(given, 'rules');
      if (!Array.isArray(rules) || rules.length === 0) throw new AgentError('BAD_RULE', 400);
      return add(rules.map(ruleIn));
    },
    list: () => [...book.list()],
    async update(given) {
      const { enabled, dailyCap, rule, reopenedTo } = Object(field(given, 'patch')) as Record<string, unknown>;
      const before = book.find(field(given, 'id'));
      if (!before) return null;
      // Said anew, it would lose what the grant is bound to.
      if (before.grant && rule !== undefined) throw new AgentError('IS_GRANT', 409);
      if (livesElsewhere(before)) {
        if (enabled === false) await others.stop(before);
        else
          await others.grant({
            ...before.grant!,
            words: before.words,
            dailyCap: clampCap(dailyCap ?? before.dailyCap),
          });
        return book.find(before.id) ?? null;
      }
      const said = rule === undefined ? null : await placed(asRule({ ...ruleIn(rule), source: before.source }));
      // It may have been stopped meanwhile.
      const now = book.find(before.id);
      if (!now) return null;
      const { id, createdAt } = now;
      // It is in force: what it lost with a folder is to come back.
      const kept = isId(reopenedTo) && now.enabled ? withReopened(now, core.folders.list(), reopenedTo) : now;
      const next: EngineRule = {
        ...(said ? { ...changedHere(said, now), id, createdAt, enabled: now.enabled } : kept),
        ...(typeof enabled === 'boolean' && { enabled }),
        ...(dailyCap !== undefined && before.effect === 'auto' && { dailyCap: clampCap(dailyCap) }),
      };
      await book.replace(next);
      if (said) void countFor(next);
      if (next.enabled !== before.enabled) void others.tellState(next).catch(() => {});
      return next;
    },
    async remove(given) {
      const rule = book.find(field(given, 'id'));
      // As long as it goes on elsewhere, it stands here.
      if (!rule || (livesElsewhere(rule) && !(await others.stop(rule)))) return;
      await book.remove(rule.id);
      void others.tellState({ ...rule, enabled: false }).catch(() => {});
    },
    async restore(given) {
      const id = field(given, 'id');
      await book.restore(id);
      tellState(id);
    },
    async preview(given) {
      const previewId = field(given, 'previewId');
      if (!isId(previewId)) throw new AgentError('BAD_RULE', 400);
      return trying.next(previewId, () => placed(asRule(ruleIn(field(given, 'rule')))));
    },
    suggestions: () => suggestions.list(),
    async answer(given) {
      const answer = field(given, 'answer');
      if (answer !== 'yes' && answer !== 'not-now' && answer !== 'undo')
        throw new AgentError('BAD_ANSWER', 400);
      await suggestions.answer(field(given, 'id'), answer);
      core.tell(RULES_AREA, { type: RULES_CHANGED });
    },
    held: () => told('held').map(heldAsk),
    async sent() {
      const entries = told('auto').filter(
        ({ deliveryIds, targetId, state }) =>
          deliveryIds || state === 'stopped' || core.sending.isSending(targetId),
      );
      void noteFetched(core, entries).catch(() => {});
      return entries.map(sentFile);
    },
    async 'send-anyway'(given) {
      const { targetId, ref } = entryOf(given);
      // Looked for again meanwhile, it may be another one than the person has read of.
      if ((field(given, 'ref') ?? ref) !== ref) throw new AgentError('CHANGED', 409);
      await core.answering.press(targetId, ref);
    },
    'not-now': (given) => journal.change(entryOf(given).targetId, { state: 'declined' }),
    async stop(given) {
      const entry = journal.find(field(given, 'targetId'));
      const isUnderWay = entry?.came === 'auto' && !entry.deliveryIds;
      const noted = isUnderWay && journal.change(entry.targetId, { state: 'stopped' });
      const reach = await turnOff(field(given, 'id'), entry);
      await noted;
      return { reach };
    },
    async withdraw(given) {
      const entry = entryOf(given);
      if (entry.came !== 'auto' || entry.state === 'withdrawn' || entry.downloaded) return false;
      const isBack = await withdrawSent(core, entry);
      await journal.change(entry.targetId, isBack ? { state: 'withdrawn' } : { downloaded: true });
      return isBack;
    },
    async wrong(given) {
      const entry = entryOf(given);
      if (entry.came !== 'auto') return;
      await turnOff(entry.ruleId, entry);
      await journal.change(entry.targetId, { state: 'wrong' });
      if (entry.ruleId && entry.ruleId !== FOLDER_SWITCH) await suggestions.noteWrong(entry.ruleId);
    },
    activity() {
      const since = new Date().setHours(0, 0, 0, 0);
      const today = journal.entries().filter(({ at }) => at >= since);
      const count = (came: JournalEntry['came']) =>
        today.filter((entry) => entry.came === came && !TAKEN_BACK.includes(entry.state)).length;
      return { autoSent: count('auto'), held: count('held'), askedYou: count('asked') };
    },
    async remember(given) {
      const grant = grantIn(given, core.device.id);
      if (grant.deviceId !== core.device.id) return others.grant(grant);
      const isShared = core.folders.list().some(({ path }) => path === grant.folder);
      if (!isShared) throw new AgentError('NOT_SHARED', 404);
      const rule = await keepGrant(book, grant);
      tellState(rule.id);
      return rule;
    },
  };
  return answers;
}

function field(given: unknown, name: string): unknown {
  return (Object(given) as Record<string, unknown>)[name];
}

const aboutAsk = ({
  targetId,
  askId,
  at,
  requesterId,
  requester,
  ruleId = '',
  ruleWords = '',
  file,
}: JournalEntry) => ({
  targetId,
  askId,
  at,
  requesterId,
  requester,
  ruleId,
  ruleWords,
  title: file.name,
});

function heldAsk(entry: JournalEntry): EngineHeldAsk {
  const topic = topicOf(entry.file);
  const state = entry.state === 'sent' || entry.state === 'declined' ? entry.state : 'held';
  const isPrivate = entry.file.detail?.flagged === true;
  return {
    ...aboutAsk(entry),
    ref: entry.ref,
    ...(topic && { topic }),
    ...(isPrivate && { isPrivate }),
    state,
  };
}

function sentFile(entry: JournalEntry): EngineSentFile {
  const { state } = entry;
  const isOther = state === 'withdrawn' || state === 'stopped' || state === 'wrong';
  return { ...aboutAsk(entry), downloaded: entry.downloaded === true, state: isOther ? state : 'sent' };
}
