// Whether whoever was asked can be reached now, and how they answer.
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { TeammateState } from '../../model/model-state.ts';

export interface Reach {
  /** Null when nobody can tell. */
  online: boolean | null;
  /** They use the teammate on no device yet. */
  noApp: boolean;
  /** They have no computer that searches, and pick files in a browser. */
  byHand: boolean;
}

const UNKNOWN: Reach = { online: null, noApp: false, byHand: false };

/** "self" for the person's own computers, null for the whole team, otherwise a person's id. */
export function reachOf(
  asked: 'self' | string | null,
  { people, myDevices }: Pick<TeammateState, 'people' | 'myDevices'>,
): Reach {
  if (asked === 'self') {
    return { ...UNKNOWN, online: myDevices.some(({ kind, online }) => kind === 'agent' && online === true) };
  }
  if (asked === null) {
    const others = people.filter(({ isMe }) => !isMe);
    return { ...UNKNOWN, online: others.length ? others.some(({ online }) => online) : null };
  }
  const person = people.find(({ userId }) => userId === asked);
  return person ? { online: person.online, ...waysOf(person) } : UNKNOWN;
}

function waysOf({ devices }: TeammatePerson): Pick<Reach, 'noApp' | 'byHand'> {
  const hasComputer = devices.some(({ kind }) => kind === 'agent');
  return { noApp: devices.length === 0, byHand: devices.length > 0 && !hasComputer };
}
