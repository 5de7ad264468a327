// Stands where a computer's own program would stand in its windows, as far as the demo plays one. Nothing of it reaches further
// than this page.
import type { TeammateW3 } from '#shared/shell/teammate-agent.ts';
import type { LearnSummary } from '#shared/teammate/learning/learned.ts';
import type { SearchLearnSummary } from '#shared/teammate/learning/search-events.ts';
import type { MenubarPrefs } from '#shared/teammate/records/menubar.ts';
import type { NewEngineRule } from '#shared/teammate/standing/engine-records.ts';
import { rulesClient } from '../../rules/client/rules-client.ts';
import type { RuleDraft } from '../../rules/reading/rule-draft.ts';
import { BEN } from '../world/cast.ts';
import { hasPast } from '../world/settings.ts';
import type { World } from '../world/world.ts';
import { lookElsewhere } from './look-elsewhere.ts';

/**
 * The parameter is never so that verbs with different arguments fit into one record. The price is
 * the cast where invoke calls them.
 */
type Verbs = Readonly<Record<string, (given: never) => unknown>>;

const HOUR_MS = 3600_000;

/**
 * Each area keeps its state in the closure that made it, so that state lasts as long as this
 * agent, and a new agent starts afresh.
 */
export function demoAgent(world: World): TeammateW3 {
  const hearers = new Map<string, Set<(event: unknown) => void>>();
  const tell = (area: string): void => {
    // It walks over a copy, so a hearer may leave or join while it is being told without changing
    // this round.
    for (const hear of [...(hearers.get(area) ?? [])]) hear({ type: 'changed' });
  };
  const areas: Readonly<Record<string, Verbs>> = {
    learn: learned(world),
    menubar: menubar(),
    sources: lookElsewhere(world, () => tell('sources')),
    onboard: firstRun(world.settings.first ? {} : { finished: true }),
    rules: { add: keepRules },
    permissions: { state: () => ({ platform: 'other', statuses: {} }) },
    report: { facts: () => ({ appVersion: 'demo', os: 'demo' }), picture: () => null },
    nearby: { state: () => ({ on: false, peers: [] }), stop: () => ({ on: false, peers: [] }) },
  };
  return {
    async invoke(channel, argument) {
      // The first part of a channel is skipped, the second names the area, and the rest is the
      // verb. With x:learn:search-summary the area is learn and the verb search-summary; a verb
      // with colons of its own is put together again.
      const [, area = '', ...verb] = channel.split(':');
      const answer = areas[area]?.[verb.join(':')];
      // As invoke is async, the caller gets this as a rejected promise and can tell it by its
      // code.
      if (!answer) throw Object.assign(new Error(`${channel} UNKNOWN_VERB (404)`), { code: 'UNKNOWN_VERB' });
      // The verb gets a copy, so what the caller later does to its argument can't reach the state
      // kept here.
      return answer(structuredClone(argument) as never);
    },
    on(area, hear) {
      // A set holds the same function once, however often it is given; the first of its removers
      // then takes it out for good.
      const all = hearers.get(area) ?? new Set();
      hearers.set(area, all.add(hear));
      return () => void all.delete(hear);
    },
  };
}

/** As if somebody had answered asks for some weeks. */
function learned(world: World): Verbs {
  // Times count back from the start of the world, so the sample history is equally old whenever
  // the demo is opened.
  const at = (hours: number) => new Date(world.t0 - hours * HOUR_MS).toISOString();
  const first = (): LearnSummary => ({
    paused: [{ scope: 'person:chiara', since: at(20) }],
    reviews: 41,
    firstRight: { right: 33, of: 41 },
    firstRightBase: { right: 26, of: 41 },
    wrongs: 3,
    choices: [
      { targetId: 'learned-1', name: 'Invoice Haas Ceramics.pdf', scope: `person:${BEN}`, at: at(26) },
      { targetId: 'learned-2', name: 'Minutes team meeting.docx', scope: 'person:chiara', at: at(50) },
    ],
  });
  // One object can serve in several places because the verbs below replace records and don't
  // change them.
  const none = { right: 0, of: 0 };
  const nothing: LearnSummary = {
    paused: [],
    reviews: 0,
    firstRight: none,
    firstRightBase: none,
    wrongs: 0,
    choices: [],
  };
  // Without a past both summaries start with zeros, as for somebody who has just begun.
  const isKnown = hasPast(world.settings);
  let summary = isKnown ? first() : nothing;
  let search: SearchLearnSummary = {
    labelled: isKnown ? 58 : 0,
    remembered: isKnown ? 212 : 0,
    firstRight: isKnown ? { right: 49, of: 58 } : none,
    firstRightBase: isKnown ? { right: 38, of: 58 } : none,
    contribute: { on: false, sentThisYear: 0, perYear: 12 },
  };
  return {
    summary: () => summary,
    reset() {
      // Only the summary of asks goes back to nothing; that of searches has its own verb for it,
      // search-forget.
      summary = nothing;
      return true;
    },
    resume({ scope }: { scope: string }) {
      // A new object each time: a summary that was handed out before stays as it was.
      summary = { ...summary, paused: summary.paused.filter((one) => one.scope !== scope) };
      return true;
    },
    wrong({ targetId }: { targetId: string }) {
      const choices = summary.choices.filter((one) => one.targetId !== targetId);
      // The choice leaves the list and the count goes up by one, from 3 to 4 at the first call in
      // the sample past.
      summary = { ...summary, choices, wrongs: summary.wrongs + 1 };
      return true;
    },
    review() {
      summary = { ...summary, reviews: summary.reviews + 1 };
      return true;
    },
    'search-event': () => true,
    'search-summary': () => search,
    'search-forget'() {
      // The counts go, but the choice whether to contribute stays.
      search = { ...search, labelled: 0, remembered: 0, firstRight: none, firstRightBase: none };
      return true;
    },
    'search-contribute'({ on }: { on: boolean }) {
      search = { ...search, contribute: { ...search.contribute, on } };
      return true;
    },
    'search-preview': () => null,
    'search-donate-preview': () => null,
    'search-donate': () => false,
    'search-donations-forget': () => true,
  };
}

function menubar(): Verbs {
  let prefs: MenubarPrefs = { notify: true, login: false };
  // Gives back the whole record after the change, which is what both setting verbs answer with.
  const set = (patch: Partial<MenubarPrefs>): MenubarPrefs => (prefs = { ...prefs, ...patch });
  return { prefs: () => prefs, 'prefs-set': set, 'login-set': ({ on }: { on: boolean }) => set({ login: on }) };
}

/** What the first run keeps back stands among the sample rules. */
async function keepRules({ rules }: { rules: readonly NewEngineRule[] }): Promise<object> {
  // Only the topics of a rule are carried over. Each draft holds for anyone and isn't hard, and
  // its words are the topics in a row, such as "health, money".
  const drafts = rules.map(
    ({ topics }): RuleDraft => ({
      words: topics.join(', '),
      effect: 'hold',
      who: { kind: 'anyone' },
      what: { topics: [...topics], folders: [], kinds: [], keywords: [] },
      hard: false,
    }),
  );
  // The ids come from the rules client, so they are known only once it has saved; if it fails, the
  // verb fails too.
  return { rules: [], added: (await rulesClient().save(drafts, 'onboarding')).map(({ id }) => id) };
}

function firstRun(memory: object): Verbs {
  // The parameter itself is the store: remember puts a merged object in its place, where newer
  // values win over older ones of the same name.
  return {
    memory: () => memory,
    remember: (given: object) => (memory = { ...memory, ...given }),
  };
}
