// Whom the person may ask, and whether they are there.
import { errCode } from '#shared/crypto/err-code.ts';
import type { LiveTimeline } from '#shared/teammate/lifecycle/live-state.ts';
import { askCardView } from '#shared/teammate/lifecycle/stages.ts';
import type { AskScope, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { ModelCore, TeammateState } from './model-state.ts';
import { keptValue } from './same-value.ts';

const PEOPLE_FRESH_MS = 15_000;

/** Answers the function that reads the people of a space. It never fails. */
export function peopleReads(core: ModelCore) {
  const { host, patch } = core;
  const cache = new Map<string, { at: number; people: TeammatePerson[] }>();
  const reading = new Map<string, Promise<void>>();

  const show = (workspaceId: string, people: TeammatePerson[]) =>
    patch((state) => {
      if (state.workspaceId !== workspaceId) return {};
      return { people: keptValue(state.people, people), live: seenOnline(state, state.sent, people) };
    });

  async function read(workspaceId: string): Promise<void> {
    try {
      const people = await host.people(workspaceId);
      cache.set(workspaceId, { at: Date.now(), people });
      show(workspaceId, people);
      readNotices(core);
    } catch (error) {
      log.warn('[teammate-people] read failed', { code: errCode(error) });
    }
  }

  return async function loadPeople(workspaceId: string, force = false): Promise<void> {
    const cached = cache.get(workspaceId);
    if (!force && cached && Date.now() - cached.at < PEOPLE_FRESH_MS) return show(workspaceId, cached.people);
    const earlier = reading.get(workspaceId);
    if (!force && earlier) return earlier;
    const now = read(workspaceId).finally(() => {
      if (reading.get(workspaceId) === now) reading.delete(workspaceId);
    });
    reading.set(workspaceId, now);
    return now;
  };
}

/** What the host has to say of devices. */
export function readNotices({ host, patch }: ModelCore): void {
  const [warnings, notices] = [host.keyWarnings(), host.deviceNotices()];
  patch(({ keyWarnings, deviceNotices }) => ({
    keyWarnings: keptValue(keyWarnings, warnings),
    deviceNotices: keptValue(deviceNotices, notices),
  }));
}

/** The timelines, as they are once these people are known. */
export function seenOnline(
  { live, me }: Pick<TeammateState, 'live' | 'me'>,
  sent: readonly TeammateAsk[],
  people: readonly TeammatePerson[],
): TeammateState['live'] {
  return noteOnline(live, sent, people, me?.userId ?? '', Date.now());
}

/** Notes who was away when they were asked and is there now. Without a change it answers the same `live`. */
export function noteOnline(
  live: TeammateState['live'],
  asks: readonly TeammateAsk[],
  people: readonly TeammatePerson[],
  myId: string,
  now: number,
): TeammateState['live'] {
  let next: Record<string, LiveTimeline> | null = null;
  for (const ask of asks) {
    const timeline = Object.hasOwn(live, ask.id) ? live[ask.id] : undefined;
    if (!timeline || timeline.onlineAtAsk || timeline.onlineSeenAt !== undefined || !askCardView(ask).open)
      continue;
    const isThere =
      ask.scope === 'person'
        ? ask.targets.some(({ ownerId }) => isOnline(people, ownerId))
        : askedIsOnline(people, ask.scope, undefined, myId);
    if (!isThere) continue;
    next ??= { ...live };
    next[ask.id] = { ...timeline, onlineSeenAt: now };
  }
  return next ?? live;
}

/** Whether anybody who is asked is there: for an ask to oneself, one of the person's own computers. */
export function askedIsOnline(
  people: readonly TeammatePerson[],
  scope: AskScope,
  toUserId: string | undefined,
  myId: string,
): boolean {
  if (scope === 'person') return toUserId !== undefined && isOnline(people, toUserId);
  if (scope === 'self') return isOnline(people, myId);
  return people.some(({ userId, online }) => online && userId !== myId);
}

function isOnline(people: readonly TeammatePerson[], id: string): boolean {
  return people.some(({ userId, online }) => online && userId === id);
}

const log = createLogger('teammate');
