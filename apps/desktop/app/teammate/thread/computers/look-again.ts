// How far a search is for which the person has asked once more.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';

export const LOOK_SLOW_MS = 20_000;

export type LookPhase = 'idle' | 'reading' | 'waiting' | 'slow' | 'looking';

export interface LookFacts {
  r: Pick<ReceivedAsk, 'target'>;
  /** When this device asked for it; null if it didn't. */
  localAt: number | null;
  /** Fresh offers are being opened here. */
  reading: boolean;
  /** This device searches its own folders. */
  searchesHere: boolean;
  /** Sharing is paused on this device. */
  paused: boolean;
  /** One of the person's computers can be reached, where that is known. */
  mine?: boolean;
  now: number;
}

export interface LookReach {
  able: boolean;
  /** The person's computers whose program can't do it. */
  outdated: string[];
}

export function againPhase({ r, localAt, reading, searchesHere, paused, mine, now }: LookFacts): LookPhase {
  const { status, offers } = r.target;
  if (status !== 'SEARCHED' && status !== 'OFFERED') return 'idle';
  const since = lookSince(r, localAt);
  if (since === null) return reading ? 'reading' : 'idle';
  if (offers.some(({ searchedAt }) => Date.parse(searchedAt) > since)) return 'idle';
  if (reading) return 'reading';
  if (searchesHere ? paused : mine === false) return 'waiting';
  return now - since > LOOK_SLOW_MS ? 'slow' : 'looking';
}

/** When it was last asked for, on any device. */
export function lookSince({ target }: LookFacts['r'], localAt: number | null): number | null {
  const told = Date.parse(target.lookAgain?.at ?? '') || 0;
  return Math.max(told, localAt ?? 0) || null;
}

export function lookReach(
  people: readonly Pick<TeammatePerson, 'isMe' | 'devices'>[],
  searchesHere: boolean,
): LookReach {
  if (searchesHere) return { able: true, outdated: [] };
  const me = people.find(({ isMe }) => isMe);
  const agents = me?.devices.filter(({ kind }) => kind === 'agent') ?? [];
  if (agents.some(({ caps }) => caps?.includes('look'))) return { able: true, outdated: [] };
  return { able: false, outdated: [...new Set(agents.map(({ name }) => name).filter(Boolean))] };
}
