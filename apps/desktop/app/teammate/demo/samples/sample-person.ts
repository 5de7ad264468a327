// People of the demo, each with a browser, and mostly with a computer that answers for them.
import type { PersonDevice, TeammatePerson } from '#shared/teammate/records/people.ts';
import type { DemoKeys } from '../world/world.ts';

type KeyOf = DemoKeys['publicKeyOf'];

/** `agent`: they have a computer. `keyOf` gives the public keys of their devices. */
export function person(
  userId: string,
  displayName: string,
  online: boolean,
  agent: boolean,
  isMe: boolean,
  keyOf: KeyOf,
): TeammatePerson {
  const device = (end: 'web' | 'mac', more: Pick<PersonDevice, 'kind' | 'platform' | 'name'>): PersonDevice => {
    const id = `d-${userId}-${end}`;
    return { id, ...more, publicKey: keyOf(id) };
  };
  const browser = device('web', { kind: 'client', platform: 'web', name: 'Chrome on MacBook Air' });
  const computer = agent && device('mac', { kind: 'agent', platform: 'darwin', name: 'MacBook Air' });
  const devices = computer ? [browser, computer] : [browser];
  return { userId, displayName, avatarUrl: null, online, isMe, devices };
}
