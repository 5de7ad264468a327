// Who plays in the demo: Ada Lindqvist, who is the person, her studio, and a client.
import type { Connection } from '#shared/teammate/records/connections.ts';
import type { TeammatePerson, TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import { mockFace } from '../samples/faces.ts';
import { person } from '../samples/sample-person.ts';
import type { DemoKeys } from './world.ts';

export const ME = 'ada';
export const MY_NAME = 'Ada Lindqvist';
export const MY_EMAIL = 'ada@harbour.example';
/** The main teammate. */
export const BEN = 'ben';
/** Her computer is off. */
export const DANA = 'dana';

/** The main team, and another one. */
export const WS = 'ws-harbour';
export const STUDIO = 'ws-studio';

/** The browser in which the demo runs, and the person's computers. */
export const HERE = 'd-ada-web';
export const MAC = 'd-ada-mac';
export const PC = 'd-ada-pc';
export const HERE_NAME = 'Chrome on MacBook Air';
export const COMPUTER_NAMES: Readonly<Record<string, string>> = {
  [MAC]: 'Ada’s MacBook Air',
  [PC]: 'Studio PC',
};

export const HOME = '/Users/ada';

/** Of the main team, the person first. */
export function sampleTeam(keys: DemoKeys): TeammatePerson[] {
  const cast = (userId: string, name: string, online: boolean): TeammatePerson =>
    person(userId, name, online, true, false, keys.publicKeyOf);
  return [
    person(ME, MY_NAME, true, true, true, keys.publicKeyOf),
    { ...cast(BEN, 'Ben Okafor', true), avatarUrl: mockFace('#9fc5c0', '#8d5b3e', '#1f5c57') },
    { ...cast('chiara', 'Chiara Rossi', true), avatarUrl: mockFace('#e7c3a6', '#e3b591', '#8c3b2e') },
    { ...cast(DANA, 'Dana Novak', false), avatarUrl: mockFace('#c5c9e4', '#f0cdb4', '#3c4478') },
  ];
}

export function studioMember(keys: DemoKeys): TeammatePerson {
  return person('frida', 'Frida Holm', true, true, false, keys.publicKeyOf);
}

/** What of theirs may be asked for. */
export const ASKABLE_FOLDERS: Readonly<Record<string, readonly string[]>> = {
  [BEN]: ['Leases', 'Office'],
  chiara: ['Projects'],
};

const TEAM_NAMES = [
  'Harbour Studio',
  'Northlight Film',
  'Old Customs Hall',
  'Ferry Signs',
  'Spring Fair',
  'Book Evenings',
  'Quay Café',
  'Print Room',
  'City Maps',
  'Winter Market',
] as const;

const MOST_TEAMS = 40;

/** As many sample teams as the page's address wants, each with a name of its own. */
export function manyTeams(wanted: string | null): string[] {
  const count = Math.min(MOST_TEAMS, Math.max(0, Math.trunc(Number(wanted)) || 0));
  return Array.from({ length: count }, (_, at) => {
    const round = Math.trunc(at / TEAM_NAMES.length);
    return TEAM_NAMES[at % TEAM_NAMES.length]! + (round > 0 ? ` ${round + 1}` : '');
  });
}

export function sampleSpaces(wanted: string | null): TeammateWorkspaceView[] {
  const team = { kind: 'STANDARD', enabled: true, autoSendAllowed: true } as const;
  const main = {
    ...team,
    id: WS,
    name: 'Harbour Studio',
    memberCount: 4,
    canInvite: true,
    canConnectClients: true,
    canChangeSettings: true,
  };
  const studio = { ...team, id: STUDIO, name: 'Print Room', memberCount: 2 };
  const more = manyTeams(wanted).map((name, at) => ({
    ...team,
    id: `ws-more-${at + 1}`,
    name,
    memberCount: 1,
  }));
  return [main, studio, ...more];
}

/** The studio has a client, and is itself the client of its accountants. */
export function sampleConnections(keys: DemoKeys, now: number): Connection[] {
  const createdAt = new Date(now - 30 * 24 * 3600_000).toISOString();
  const outside = (userId: string, name: string): Connection['person'] => {
    const { devices, displayName, avatarUrl } = person(userId, name, true, true, false, keys.publicKeyOf);
    return { userId, displayName, avatarUrl, devices };
  };
  return [
    {
      id: 'conn-haas',
      side: 'firm',
      status: 'ACTIVE',
      firm: { workspaceId: WS, name: 'Harbour Studio' },
      person: outside('emil', 'Emil Haas'),
      label: 'Haas Ceramics',
      role: 'Designers',
      createdAt,
    },
    {
      id: FIRM,
      side: 'client',
      status: 'ACTIVE',
      firm: { workspaceId: 'ws-holt', name: 'Harbour & Holt' },
      person: outside('greta', 'Greta Holt'),
      label: null,
      role: 'Accountants',
      createdAt,
    },
  ];
}

/** The connection by which the accountants ask. */
export const FIRM = 'conn-holt';
