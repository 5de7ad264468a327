// Everything that the AI makes: what people ask for here lies in front, and behind it what the past has.
import { type KeptRun, runsOf, statusOfRun } from '../../ai/generation-runs.ts';
import type { World } from '../../serving/area.ts';
import type { AiCall, Generation, HistoryPerson } from '../history/events.ts';
import { historyUntil } from '../history/history.ts';
import { costUsdOf } from '../history/prices.ts';
import { inferenceOf } from '../machines/inference-server.ts';
import { countryOf, kindOf } from '../received/sender.ts';
import { touchedOf } from '../touched.ts';

const DAY_MS = 86_400_000;
const MOST_DAYS = 180;
const LEASE_MS = 60_000;
const STANDS_IN = 'anthropic';

type RunPerson = Pick<HistoryPerson, 'id' | 'displayName' | 'kind' | 'country'>;

/** As it stands at the moment when it was asked for. */
export interface Run extends Pick<Generation, 'id' | 'at' | 'pagePath'> {
  status: string;
  /** Missing for a deleted account. */
  person: RunPerson | undefined;
  /** Null before it has begun. */
  startedAt: number | null;
  /** Null while it isn't over. */
  endedAt: number | null;
  lastError?: string;
  attempts?: number;
  maxAttempts?: number;
  /** It meets a trouble. */
  isHit: boolean;
}

/** Whoever works at it hasn't been heard of for too long. */
export function isStale({ startedAt, endedAt, isHit }: Run, now: number): boolean {
  return isHit && startedAt !== null && endedAt === null && now - startedAt > LEASE_MS;
}

/** The newest first. */
export function runsSince(world: World, since: number, now: number): Run[] {
  return runsBetween(world, since, now, now).sort((a, b) => b.at - a.at);
}

/** Only that of a name, where one is given. */
function runsBetween(world: World, since: number, until: number, now: number, id?: string): Run[] {
  const { people, generations } = historyUntil(until);
  const byId = new Map<string, RunPerson>(people.map((person) => [person.id, person]));
  // Some of them are accounts here, and may be called otherwise by now.
  for (const { id, displayName } of world.people.all)
    if (byId.has(id)) byId.set(id, { ...byId.get(id)!, displayName });
  const killed = killedRuns(world);
  const isMeant = (run: { id: string }): boolean => id === undefined || run.id === id;
  const past = generations(since)
    .filter(isMeant)
    .map((run) => runAt(now, run, byId.get(run.person), killed.get(run.id)));
  const asked = runsOf(world)
    .all()
    .filter(({ run }) => isMeant(run))
    .map((one) => askedRun(one, accountOf(world, one.owner)));
  return [...asked.filter(({ at }) => at >= since && at <= until), ...past];
}

function runAt(now: number, run: Generation, person: RunPerson | undefined, killedAt: number | undefined): Run {
  const { id, at, pagePath, startedAt, attempts, maxAttempts, lastError, trouble } = run;
  const endedAt = killedAt ?? run.endedAt;
  const hasBegun = startedAt <= Math.min(now, endedAt);
  const isOver = endedAt <= now;
  const status = killedAt ? 'CANCELLED' : run.status;
  return {
    id,
    at,
    pagePath,
    person,
    status: isOver ? status : hasBegun ? 'RUNNING' : 'QUEUED',
    startedAt: hasBegun ? startedAt : null,
    endedAt: isOver ? endedAt : null,
    attempts: isOver && !killedAt ? attempts : Number(hasBegun),
    maxAttempts,
    lastError: isOver && !killedAt ? lastError : undefined,
    isHit: trouble !== undefined,
  };
}

/** Also of somebody who has just signed up. */
function accountOf({ people }: World, id: string): RunPerson | undefined {
  const person = people.find('id', id);
  if (!person) return undefined;
  return { id, displayName: person.displayName, kind: kindOf(person), country: countryOf(person) };
}

function askedRun({ run, endedAt, error }: KeptRun, person: RunPerson | undefined): Run {
  const at = Date.parse(run.startedAt ?? '') || 0;
  const status = statusOfRun(run);
  return {
    id: run.id,
    at,
    pagePath: run.openPath ?? run.filePath ?? run.folderPath ?? '',
    person,
    status,
    startedAt: at,
    endedAt: endedAt ?? null,
    lastError: run.errorCode ?? error,
    isHit: false,
  };
}

/** Null when there is no such run. */
export function runNamed(world: World, id: string, now: number): Run | null {
  // Day by day: most that are looked at are new.
  for (let until = now; until > now - MOST_DAYS * DAY_MS; until -= DAY_MS) {
    const [run] = runsBetween(world, until - DAY_MS, until, now, id);
    if (run) return run;
  }
  return null;
}

/** Stops one that waits or is at work. Null when there is no such run. */
export function killRun(world: World, id: string): { killed: boolean; priorStatus: string } | null {
  const asked = runsOf(world).kill(id);
  if (asked) return asked;
  const now = Date.now();
  const run = runNamed(world, id, now);
  if (!run) return null;
  const killed = run.endedAt === null;
  if (killed) touchedOf(world).change(`gen-run/${id}`, { killedAt: now });
  return { killed, priorStatus: run.status };
}

/** In no order. Without those that a killed run has never come to. */
export function callsBetween(world: World, since: number, until: number): AiCall[] {
  const killed = killedRuns(world);
  const past = historyUntil(until)
    .aiCalls(since)
    .filter(({ generation, at }) => generation === null || at <= (killed.get(generation) ?? at));
  const asked = runsOf(world).all().flatMap(callOf);
  const calls = [...past, ...asked.filter(({ at }) => at >= since && at <= until)];
  const server = inferenceOf(world);
  const { firstTurnAt } = server;
  if (firstTurnAt > until) return calls;
  const isMoved = ({ at, vendor }: AiCall) => at >= firstTurnAt && vendor === 'local' && !server.wasAsked(at);
  return calls.map((call) => (isMoved(call) ? byVendor(call) : call));
}

/** While the service's own server isn't asked, a vendor answers in its place. */
function byVendor(call: AiCall): AiCall {
  const { outcome, tokensIn, tokensOut } = call;
  const costUsd = costUsdOf(STANDS_IN, tokensIn, tokensOut);
  return { ...call, vendor: STANDS_IN, fellBack: outcome === 'success', costUsd };
}

/** What is asked for here, the service writes by itself in one go. */
function callOf({ run, owner, call, endedAt }: KeptRun): AiCall | [] {
  const status = statusOfRun(run);
  if (!call || endedAt === undefined) return [];
  const at = Date.parse(run.startedAt ?? '');
  return {
    id: `${run.id}-call-0`,
    at,
    person: owner,
    generation: run.id,
    vendor: 'local',
    outcome: status === 'FAILED' ? 'error' : 'success',
    fellBack: false,
    ms: endedAt - at,
    costUsd: 0,
    ...call,
  };
}

/** When somebody has stopped them, by their ids. */
export function killedRuns(world: World): Map<string, number> {
  const changed = [...touchedOf(world).allOf('gen-run')];
  return new Map(changed.map(([id, { killedAt }]) => [id, Number(killedAt)]));
}
