// For whom a file that was sent without being asked for still waits.
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { reachOf } from '../transfers/reach.ts';

/** "on": their computer is off; "open": they have to open the app. */
export type GiftWait = { k: 'none' } | { k: 'some'; count: number } | { k: 'on' | 'open'; name: string };

type People = TeammatePerson[];

export function giftWait(recipients: readonly string[], people: People): GiftWait {
  const waiting = [...new Set(recipients)].flatMap((userId) => {
    const person = people.find((one) => one.userId === userId);
    const { online, noApp, byHand } = reachOf(userId, { people, myDevices: [] });
    return person && !(online && !noApp) ? [{ name: person.displayName, isOff: !noApp && !byHand }] : [];
  });
  const [first, ...more] = waiting;
  if (!first) return { k: 'none' };
  if (more.length) return { k: 'some', count: waiting.length };
  return { k: first.isOff ? 'on' : 'open', name: first.name };
}

export interface SentGift<Target> {
  expiresAt: string;
  recipients: readonly string[];
  /** In the order of the recipients. */
  targets: readonly (Target | undefined)[];
  /** False once the file has reached that person. */
  isAway(target: Target): boolean;
}

/** The same for those whom it hasn't reached. */
export function giftWaitFor<Target>(
  { expiresAt, recipients, targets, isAway }: SentGift<Target>,
  people: People,
  now = Date.now(),
): GiftWait {
  if (Date.parse(expiresAt) <= now) return { k: 'none' };
  const out = recipients.filter((_, at) => {
    const target = targets[at];
    return target === undefined || isAway(target);
  });
  return giftWait(out, people);
}
