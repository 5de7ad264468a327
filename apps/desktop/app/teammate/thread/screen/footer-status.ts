// The line below the list of threads: whether people can ask here, now.
import type { TeammatePerson } from '#shared/teammate/records/people.ts';

export type FooterKey =
  'paused' | 'sharing' | 'offline' | 'computerOn' | 'computerOff' | 'notSharing' | 'thisDevice';

export interface FooterFacts {
  /** This device can share folders. */
  shareFolders: boolean;
  paused: boolean;
  /** How many folders this device shares. */
  folders: number;
  /** The service is reached. */
  connected: boolean;
  people: readonly Pick<TeammatePerson, 'isMe' | 'online' | 'devices'>[];
}

export interface FooterStatus {
  live: boolean;
  key: FooterKey;
}

export function footerStatus({ shareFolders, paused, folders, connected, people }: FooterFacts): FooterStatus {
  if (shareFolders && paused) return { live: false, key: 'paused' };
  if (shareFolders && folders > 0) return { live: connected, key: connected ? 'sharing' : 'offline' };
  const me = people.find(({ isMe }) => isMe);
  if (me && hasOwnComputer(people)) return { live: me.online, key: me.online ? 'computerOn' : 'computerOff' };
  return shareFolders ? { live: false, key: 'notSharing' } : { live: connected, key: 'thisDevice' };
}

/** The person has a computer that answers for them. */
export function hasOwnComputer(people: FooterFacts['people']): boolean {
  return people.some(({ isMe, devices }) => isMe && devices.some(({ kind }) => kind === 'agent'));
}

/** `platform` is this device's. */
export function footerWords(key: FooterKey, platform: string | undefined): string {
  if (key === 'paused') return 'teammate.app.tray.status.paused';
  if (key === 'notSharing') return 'teammate.thread.status.notSharing';
  if (key !== 'thisDevice') return `teammate.status.${key}`;
  const isPhone = platform === 'ios' || platform === 'android';
  return `teammate.thread.status.asking${isPhone ? 'Phone' : 'Here'}`;
}
