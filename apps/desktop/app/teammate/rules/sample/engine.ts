// Standing rules that live in the page, over sample files and asks: every rules screen can be seen and tried with it. Nothing of it
// is kept, and nothing is sent.
import { clampCap } from '#shared/teammate/standing/daily-cap.ts';
import type { SuggestionAnswer } from '#shared/teammate/standing/engine-records.ts';
import { pause } from '../../../core/pause.ts';
import { refuseOpen } from '../client/engine-client.ts';
import type {
  AutoSend,
  GrantInput,
  HeldAsk,
  PreviewTick,
  RuleSuggestion,
  RulesClient,
  StandingRule,
} from '../client/types.ts';
import { normaliseDraft } from '../reading/normalise.ts';
import { parseRule } from '../reading/parse-rule.ts';
import type { RuleDraft } from '../reading/rule-draft.ts';
import { buildAsks, type SampleAsk } from './asks.ts';
import { buildCorpus, countFor, type SampleFile } from './corpus.ts';
import { sampleState, starter } from './seeds.ts';

export interface FakeEngineOptions {
  /** "full" has rules, sent files and held asks; any other begins with nothing but the first suggestion. */
  seed?: string;
  now?(): number;
}

export interface FakeState {
  /** The newest first. */
  rules: StandingRule[];
  suggestions: RuleSuggestion[];
  /** Until when a suggestion isn't shown. */
  quiet: Map<string, number>;
  autoSent: AutoSend[];
  held: HeldAsk[];
  calls: { verb: string; id?: string }[];
  corpus: SampleFile[];
  asks: SampleAsk[];
}

export interface FakeEngine extends RulesClient {
  readonly state: FakeState;
  remember: NonNullable<RulesClient['remember']>;
}

declare global {
  interface Window {
    /** The stop takes so long, and reaches so far. */
    __tmMockStopMs?: number;
    __tmMockStopReach?: 'here' | 'waiting';
    __tmMockDeviceId?: string;
  }
}

const DAY_MS = 24 * 3600_000;
const PLAIN_FILES = 180;
const STEPS = 12;
const STEP_MS = 40;
const USUAL_CAP = 20;

const copy = <T>(value: T): T => structuredClone(value);
const told = (): Partial<Window> => (typeof window === 'undefined' ? {} : window);

export function createFakeEngine({ seed = '', now = Date.now }: FakeEngineOptions = {}): FakeEngine {
  const corpus = buildCorpus(PLAIN_FILES);
  const asks = buildAsks(now());
  const state: FakeState = {
    ...(seed === 'full'
      ? sampleState(corpus, now())
      : { rules: [], autoSent: [], held: [], suggestions: [starter(corpus, now())] }),
    quiet: new Map(),
    calls: [],
    corpus,
    asks,
  };
  const removed = new Map<string, StandingRule>();
  const listeners = new Set<() => void>();
  let last = 0;

  const idOf = (letter: string) => `${letter}${++last}-${now().toString(36)}`;
  const note = (verb: string, id?: string) => void state.calls.push({ verb, ...(id && { id }) });
  const find = (id: string) => state.rules.find((rule) => rule.id === id);
  const changed = () => {
    for (const hear of [...listeners]) hear();
  };
  const counted = (draft: RuleDraft) => ({
    count: countFor(draft, corpus),
    ...(draft.effect === 'auto' && { asks: asks.length }),
  });

  function made(given: RuleDraft, origin: StandingRule['origin']): StandingRule {
    const { dropped: _, lockAsked: __, unsure: ___, ...draft } = normaliseDraft(given);
    return { ...draft, id: idOf('r'), on: true, origin, createdAt: now(), ...counted(draft) };
  }

  function put(next: StandingRule): void {
    state.rules = state.rules.map((rule) => (rule.id === next.id ? next : rule));
  }

  function sendOf(targetId: string | undefined, next: AutoSend['state']): void {
    state.autoSent = state.autoSent.map((sent) =>
      sent.targetId === targetId ? { ...sent, state: next } : sent,
    );
  }

  function held(targetId: string, next: HeldAsk['state']): void {
    state.held = state.held.map((ask) => (ask.targetId === targetId ? { ...ask, state: next } : ask));
    changed();
  }

  function tickAfter(draft: RuleDraft, share: number): PreviewTick {
    const isAuto = draft.effect === 'auto';
    const looked = corpus.slice(0, Math.ceil(corpus.length * share));
    const files = looked.filter((file) => countFor(draft, [file]) > 0);
    const tried = isAuto ? asks.filter((ask) => ask.team && isAsked(draft, ask)) : [];
    const found: readonly (SampleAsk | SampleFile)[] = isAuto ? tried : files;
    const topics = Map.groupBy(found, ({ topic }) => topic ?? 'other');
    return {
      scanned: looked.length,
      total: corpus.length,
      matched: isAuto ? Math.round(tried.length * share) : files.length,
      categories: [...topics].map(([topic, { length: count }]) => ({ topic, count })),
      samples: (isAuto && tried.length > 0 ? tried : files).slice(0, 6).map((one) => ({
        id: one.id,
        title: one.title,
        kind: 'kind' in one ? one.kind : 'pdf',
        ...(one.topic && { topic: one.topic }),
        ...('whoId' in one && { toId: one.whoId, to: one.who, at: one.at }),
      })),
      done: share === 1,
      ...(isAuto && { asksLookedAt: asks.length, files: files.length }),
    };
  }

  function isAsked({ who, what }: RuleDraft, { whoId, topic, title }: SampleAsk): boolean {
    const isFrom = who.kind === 'team' || (who.kind === 'people' && who.ids.includes(whoId));
    const file = corpus.find((one) => one.topic === topic);
    return isFrom && file !== undefined && countFor({ what, effect: 'auto' }, [{ ...file, title }]) > 0;
  }

  return {
    kind: 'sample',
    state,
    parse: async (text, ctx) => parseRule(text, ctx),
    async *preview(draft) {
      const rule = normaliseDraft(draft);
      for (let step = 1; step <= STEPS; step++) {
        await pause(STEP_MS);
        yield tickAfter(rule, step / STEPS);
      }
    },
    list: async () => copy(state.rules),
    async save(drafts, origin) {
      note('save');
      drafts.forEach(refuseOpen);
      const rules = drafts.map((draft) => made(draft, origin));
      state.rules = [...rules, ...state.rules];
      changed();
      return copy(rules);
    },
    async update(id, { on, dailyCap, draft }) {
      note('update', id);
      const before = find(id);
      if (!before) return null;
      if (draft) refuseOpen(draft);
      let next = copy(before);
      if (typeof on === 'boolean') {
        next.on = on;
        if (on)
          state.autoSent = state.autoSent.map((sent) =>
            sent.ruleId === id && sent.state === 'stopped' ? { ...sent, state: 'sent' } : sent,
          );
      }
      if (typeof dailyCap === 'number' && next.effect === 'auto') next.dailyCap = clampCap(dailyCap);
      if (draft) {
        const { dailyCap: _, count: __, asks: ___, ...kept } = next;
        const { dropped, lockAsked, unsure, ...said } = normaliseDraft(draft);
        next = { ...kept, ...said, ...counted(said) };
      }
      put(next);
      changed();
      return copy(next);
    },
    async remove(id) {
      const rule = find(id);
      if (rule) removed.set(id, rule);
      state.rules = state.rules.filter((one) => one !== rule);
      changed();
    },
    async restore(id) {
      const rule = removed.get(id);
      if (!rule) return;
      removed.delete(id);
      state.rules = [rule, ...state.rules].sort((a, b) => b.createdAt - a.createdAt);
      changed();
    },
    suggestions: async () => copy(state.suggestions.filter(({ id }) => (state.quiet.get(id) ?? 0) <= now())),
    async answer(id, answer: SuggestionAnswer) {
      note(`answer:${answer}`, id);
      const found = state.suggestions.find((one) => one.id === id);
      if (!found) return;
      if (answer === 'not-now') state.quiet.set(id, now() + 30 * DAY_MS);
      else {
        if (answer === 'yes' && found.kind === 'loosen') {
          const isKept = ({ words, effect }: RuleDraft) =>
            words === found.draft.words && effect === found.draft.effect;
          state.rules = state.rules.map((rule) => (isKept(rule) ? { ...rule, on: false } : rule));
        } else if (answer === 'yes') {
          const origin = found.kind === 'starter' ? 'starter' : 'suggested';
          const lines = found.lines ?? [found.draft];
          const rules = lines
            .filter(({ who, what }) => who.kind !== 'firm' || what.topics.length > 0)
            .map(({ count: _, ...line }: RuleDraft & { count?: number }) => made(line, origin));
          state.rules = [...rules, ...state.rules];
        }
        state.suggestions = state.suggestions.filter((one) => one !== found);
      }
      changed();
    },
    held: async () => copy(state.held),
    autoSent: async () => copy(state.autoSent),
    sendAnyway: async (targetId) => held(targetId, 'sent'),
    notNow: async (targetId) => held(targetId, 'declined'),
    async stopRule(id, targetId) {
      note('stopRule', id);
      const { __tmMockStopMs: wait, __tmMockStopReach: reach = 'here' } = told();
      if (wait) await pause(wait);
      const rule = find(id);
      if (rule) put({ ...rule, on: false });
      sendOf(targetId, 'stopped');
      changed();
      return reach;
    },
    async withdraw(targetId) {
      note('withdraw', targetId);
      const sent = state.autoSent.find((one) => one.targetId === targetId);
      if (!sent || sent.downloaded || sent.state === 'withdrawn') return false;
      sendOf(targetId, 'withdrawn');
      changed();
      return true;
    },
    async wrong(targetId) {
      note('wrong', targetId);
      const sent = state.autoSent.find((one) => one.targetId === targetId);
      if (!sent) return;
      sendOf(targetId, 'wrong');
      const rule = find(sent.ruleId);
      if (rule) put({ ...rule, on: false });
      changed();
    },
    async activity() {
      const since = new Date(now()).setHours(0, 0, 0, 0);
      return {
        autoSent: state.autoSent.filter(({ at, state }) => at >= since && state !== 'withdrawn').length,
        held: state.held.filter(({ at }) => at >= since).length,
        askedYou: seed === 'full' ? 2 : 0,
      };
    },
    subscribe(hear) {
      listeners.add(hear);
      return () => void listeners.delete(hear);
    },
    async remember(input) {
      note('remember');
      const grant = grantOf(input);
      const said = (one: typeof grant) =>
        JSON.stringify([one.deviceId, one.folder, one.family ?? null, one.to]);
      const known = state.rules.find((rule) => rule.grant && said(rule.grant) === said(grant));
      if (known) {
        const again = { ...known, on: true, ...(input.dailyCap !== undefined && { dailyCap: input.dailyCap }) };
        put(again);
        changed();
        return copy(again);
      }
      const { to, folderName } = grant;
      const rule: StandingRule = {
        id: idOf('g'),
        words: input.words ?? '',
        effect: 'auto',
        who: to.kind === 'person' ? { kind: 'people', ids: [to.userId], names: [] } : { kind: 'team' },
        what: { topics: [], folders: [folderName], kinds: [], keywords: [] },
        hard: false,
        dailyCap: input.dailyCap ?? USUAL_CAP,
        on: true,
        origin: 'remembered',
        createdAt: now(),
        grant,
      };
      state.rules = [rule, ...state.rules];
      changed();
      return copy(rule);
    },
  };
}

function grantOf(input: GrantInput): NonNullable<StandingRule['grant']> {
  const { deviceId, folder, folderName, to, toName, family, madeFrom, fromTargetId } = input;
  return {
    deviceId: deviceId ?? told().__tmMockDeviceId ?? 'fake-mac',
    folder,
    folderName: folderName ?? folder.split('/').at(-1)!,
    to,
    ...(toName && { toName }),
    ...(family && { family }),
    madeFrom,
    ...(fromTargetId && { fromTargetId }),
  };
}
