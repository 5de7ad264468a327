// A firm with a client, another one that hasn't answered yet, invitations into the team, and somebody who was blocked: what
// the screens show of them.
import { digestOf } from './digest-of.ts';
import type { KeptBlocks, KeptConnection, KeptInvite } from './teammate-store.ts';

const DAY_MS = 24 * 3600_000;

export function sampleConnections(): KeptConnection[] {
  const by = { workspaceId: 'ws-harbour', by: 'ada', deviceId: '', email: null, token: null };
  const [weekAgo, yesterday, inTwoWeeks] = [-7, -1, 14].map((days) =>
    new Date(Date.now() + days * DAY_MS).toISOString(),
  ) as [string, string, string];
  return [
    {
      ...by,
      id: 'conn-haas',
      client: 'emil',
      status: 'ACTIVE',
      label: 'Haas Ceramics',
      role: 'Accountant',
      createdAt: weekAgo,
      expiresAt: inTwoWeeks,
    },
    {
      ...by,
      id: 'conn-northlight',
      client: null,
      status: 'PENDING',
      label: 'Northlight Film',
      role: 'Accountant',
      createdAt: yesterday,
      expiresAt: inTwoWeeks,
    },
  ];
}

/** Their links stay the same. */
const SAMPLE_INVITES = [
  { code: 'sample-invitation-by-dana', by: 'dana', days: 365 },
  // He runs nothing there.
  { code: 'sample-invitation-by-ben', by: 'ben', days: 365 },
  { code: 'sample-invitation-of-old', by: 'dana', days: -1 },
] as const;

export function sampleInvites(): KeptInvite[] {
  return SAMPLE_INVITES.map(({ code, by, days }) => ({
    id: code,
    digest: digestOf(code),
    kind: 'link',
    by,
    workspaceId: 'ws-harbour',
    from: 'ws-harbour',
    createdAt: new Date(Date.now() - 8 * DAY_MS).toISOString(),
    expiresAt: new Date(Date.now() + days * DAY_MS).toISOString(),
    maxUses: 10,
    usedBy: [],
    isRevoked: false,
  }));
}

export function sampleBlocks(): Partial<Record<string, KeptBlocks>> {
  const createdAt = new Date(Date.now() - DAY_MS).toISOString();
  const stranger = { userId: 'bargains', displayName: 'Best Bargains 24', createdAt };
  const ada = { userId: 'ada', displayName: 'Ada Lindqvist', createdAt };
  return { ada: { people: [stranger], gifts: [stranger] }, chiara: { people: [], gifts: [ada] } };
}

/** Dana has little room for what comes unasked. */
export function giftsTakenAnHour(userId: string): number | undefined {
  return userId === 'dana' ? 3 : undefined;
}
