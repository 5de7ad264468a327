// The past that the staff's figures are made of: what the program really tells, and the invented one behind it. Both have the same
// shapes, so whoever counts asks one source.
import type { FlowOutcome } from '#shared/service/create-runs.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { PEOPLE } from '../../accounts/people.ts';
import { type KeptRun, runsOf, statusOfRun } from '../../ai/generation-runs.ts';
import type { World } from '../../serving/area.ts';
import { callsBetween, killedRuns } from '../generation/all-runs.ts';
import type { Generation, History, HistoryPerson, Visit } from '../history/events.ts';
import { historyUntil } from '../history/history.ts';
import type { ChatTurn, CreateRun, Doer } from '../history/product-events.ts';
import { receivedOf } from './received.ts';
import { countryOf, kindOf } from './sender.ts';
import { receivedAsks, receivedTeams } from './teammate.ts';

export function historyOf(world: World, now = Date.now()): History {
  const past = historyUntil(now);
  const { runs, signIns, offers, messages } = receivedOf(world);
  const accounts = accountsOf(world).filter(({ signedUpAt }) => signedUpAt <= now);
  const made = () => runsOf(world).all();
  // Each sheet reads them several times.
  let known: CreateRun[] | undefined;
  const createRuns = () => (known ??= createRunsOf(world, made()));
  const attempts = () => signIns.all(accounts);
  /** Nobody tells of visits: whoever does something is there. */
  const there = () => [
    ...made().flatMap(({ run, owner }) => visitOf(owner, Date.parse(run.startedAt ?? ''))),
    ...messages.flatMap(({ person, at }) => visitOf(person, at)),
    ...attempts().flatMap(({ person, at, isCompleted }) => (isCompleted ? visitOf(person, at) : [])),
  ];
  const laid =
    <Event extends { at: number }>(
      invented: (since: number) => readonly Event[],
      real: () => readonly Event[],
    ) =>
    (since: number): readonly Event[] => {
      const newer = real().filter(({ at }) => at >= since && at <= now);
      return newer.length > 0 ? merged(invented(since), newer) : invented(since);
    };
  return {
    ...past,
    people: accounts.length === 0 ? past.people : inSigningUp([...past.people, ...accounts]),
    untold: new Set(accounts.map(({ id }) => id)),
    teams: [...past.teams, ...receivedTeams(world)],
    visits: laid(past.visits, there),
    generations(since) {
      const killed = killedRuns(world);
      const surfaces = runs.surfaces();
      const makerOf = makersOf(world);
      const real = () =>
        made().map((one) => generationOf(one, makerOf(one), surfaces.get(one.run.createSessionId ?? null)));
      const all = laid(past.generations, real)(since);
      if (killed.size === 0) return all;
      return all.map((one) => {
        const endedAt = killed.get(one.id);
        return endedAt === undefined ? one : { ...one, endedAt, status: 'CANCELLED' as const };
      });
    },
    aiCalls: (since) => callsBetween(world, since, now).sort((a, b) => a.at - b.at),
    createRuns: laid(past.createRuns, createRuns),
    runEvents: (run) => runs.eventsOf(run) ?? past.runEvents(run),
    turns: laid(past.turns, () => turnsOf(world, createRuns())),
    offers: laid(past.offers, () => offers),
    attempts: laid(past.attempts, attempts),
    asks: laid(past.asks, () => receivedAsks(world, (person) => doerOf(world, person))),
  };
}

/** Who has had it made, as what they are today: a guest may have taken an account since. A browser of our team stays the team's. */
function makersOf(world: World): (run: KeptRun) => Doer {
  const ofTeam = receivedOf(world).runs.ofTeam();
  return ({ run, owner }) => {
    const doer = doerOf(world, owner);
    return doer.by === 'user' && ofTeam.has(run.createSessionId ?? '') ? { ...doer, by: 'dogfood' } : doer;
  };
}

const OUTCOMES = new Map<string | undefined, FlowOutcome>([
  ['FAILED', 'failed'],
  ['CANCELLED', 'abandoned'],
]);

/** What the AI was given to make counts as the same person's as its generation. */
function createRunsOf(world: World, made: readonly KeptRun[]): CreateRun[] {
  const inSessions = made.flatMap(({ run, endedAt }) => {
    const { id, createSessionId: cs, startedAt } = run;
    const end =
      endedAt === undefined ? null : { outcome: OUTCOMES.get(statusOfRun(run)) ?? 'completed', at: endedAt };
    return cs ? { id, cs, at: Date.parse(startedAt ?? '') || 0, end } : [];
  });
  const makerOf = makersOf(world);
  const makers = new Map(made.map((one) => [one.run.id, makerOf(one)]));
  return receivedOf(world)
    .runs.all(inSessions.reverse())
    .map((run) => {
      const maker = run.generation && makers.get(run.generation);
      return maker ? { ...run, ...maker, person: null } : run;
    });
}

function visitOf(person: string | null, at: number): Visit | [] {
  if (person === null || Number.isNaN(at)) return [];
  return { id: `there-${person}-${at}`, person, at, endedAt: at, surface: 'web' };
}

/** Those who have taken an account here, also if they have deleted it since. The samples are in the invented past. */
function accountsOf(world: World): HistoryPerson[] {
  const samples = new Set(PEOPLE.map(({ id }) => id));
  const there = world.people.all.flatMap((person) => {
    const { id, displayName, email, countryCode = null, isGuest, signedUpAt, createdAt } = person;
    const at = Date.parse(signedUpAt ?? createdAt ?? '');
    if (isGuest || samples.has(id) || Number.isNaN(at)) return [];
    return { ...NOT_TOLD, id, displayName, email, kind: kindOf(person), country: countryCode, signedUpAt: at };
  });
  const gone = receivedOf(world).former.all.map(({ id, at, country }) => ({
    ...NOT_TOLD,
    id,
    displayName: 'Deleted account',
    email: null,
    kind: 'user' as const,
    country,
    signedUpAt: at,
  }));
  return [...there, ...gone];
}
const NOT_TOLD = { source: 'unknown', campaign: null, paidAt: null, keenness: 0 };

function inSigningUp(people: HistoryPerson[]): HistoryPerson[] {
  return people.sort((a, b) => a.signedUpAt - b.signedUpAt);
}

/** Of an account of this service. One that nobody knows any more was deleted. */
export function doerOf({ people }: World, id: string): Doer {
  const person = people.find('id', id);
  return { person: id, by: person ? kindOf(person) : 'user', country: person && countryOf(person) };
}

function generationOf({ run, owner, endedAt }: KeptRun, doer: Doer, surface: string | undefined): Generation {
  const at = Date.parse(run.startedAt ?? '') || 0;
  const status = statusOfRun(run);
  return {
    id: run.id,
    at,
    ...doer,
    person: owner,
    startedAt: at,
    // What is at work has its end still to come.
    endedAt: endedAt ?? Number.POSITIVE_INFINITY,
    status: status === 'FAILED' || status === 'CANCELLED' ? status : 'COMPLETED',
    pagePath: run.openPath ?? run.filePath ?? run.folderPath ?? '',
    kind: kindOfRun(run),
    door: surface ?? (run.kind === 'EDIT' ? 'editor' : 'unknown'),
    contentType: null,
    attempts: 1,
    maxAttempts: 1,
  };
}

function kindOfRun({ kind, outputType, visualFormat }: GenRun): string {
  if (kind === 'EDIT') return 'edit';
  return KINDS.get(outputType) ?? KINDS.get(visualFormat) ?? 'page';
}
const KINDS = new Map<string | undefined, string>([
  ['images', 'image'],
  ['video', 'explainer'],
  ['presentation', 'deck'],
  ['document', 'doc'],
  ['spreadsheet', 'sheet'],
  ['form', 'form'],
]);

function isFromChat({ entry }: CreateRun): boolean {
  return entry === 'chat';
}

const TURN = {
  call: '',
  costUsd: 0,
  surface: 'panel',
  attachment: 'none',
  openedAt: null,
  savedAt: null,
};

/** Each message to the AI partner counts once: as the build that it has led to, or as one that was answered. */
function turnsOf(world: World, createRuns: readonly CreateRun[]): ChatTurn[] {
  const { messages, runs } = receivedOf(world);
  const asked = new Map(
    runs.inChat().map((run) => {
      const own = messages.filter(({ thread }) => thread === run.thread);
      // The clock of whoever writes may be behind.
      return [run.id, own.findLast(({ at }) => at <= run.at) ?? own[0]];
    }),
  );
  const builds = new Set(asked.values());
  return [
    ...createRuns.filter(isFromChat).map(({ id, at, by, country }): ChatTurn => {
      const person = asked.get(id)?.person ?? null;
      return { ...TURN, id: `turn-${id}`, at, person, by, country, intent: 'make_page', made: 'page' };
    }),
    ...messages.flatMap((message): ChatTurn[] => {
      if (builds.has(message)) return [];
      const { thread, ...about } = message;
      return [{ ...TURN, ...about, id: `turn-${thread}-${about.at}`, intent: 'unknown', made: 'answer' }];
    }),
  ];
}

/** Both are in order. */
function merged<Event extends { at: number }>(some: readonly Event[], others: readonly Event[]): Event[] {
  return [...some, ...others].sort((a, b) => a.at - b.at);
}
