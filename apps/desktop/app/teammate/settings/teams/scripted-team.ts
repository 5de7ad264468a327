// A team of five, for tests in the browser and for /__kit.
import type { Team, TeamPerson } from '#shared/teammate/records/teams.ts';
import { ago, WORKSPACE } from '../../thread/scripted/records.ts';
import type { StandaloneState } from '../stack/step-context.ts';

/**
 * Fixed records for a shared team, a personal space and five people, put together by scriptedTeam
 * into a partial state. The people and the counts are written separately, so memberCount has to be
 * kept equal to the length of PEOPLE by hand.
 */
export const STUDIO: Team = {
  id: WORKSPACE,
  name: 'Harbour Studio',
  kind: 'team',
  role: 'OWNER',
  memberCount: 5,
  pendingInviteCount: 0,
  permissions: { 'teammate-invite': true },
};

/**
 * The spread keeps the role and the permission to invite, so that inviting can be tried from the
 * personal space too.
 */
const OWN: Team = { ...STUDIO, id: 'own', name: 'Ada’s pages', kind: 'personal', memberCount: 1 };

/**
 * Gives an editor with one sharing computer that is off. The spread of more comes last and
 * replaces whole fields: computers: [] leaves none, it doesn't add to the default.
 */
export function member(userId: string, displayName: string, more: Partial<TeamPerson> = {}): TeamPerson {
  const name = `${displayName.split(' ')[0]}’s computer`;
  const computer = { id: `mac-${userId}`, name, online: false, lastSeenAt: ago(400), shares: true };
  const facts = { avatarUrl: null, isMe: false, role: 'EDITOR', readOnly: false, computers: [computer] };
  return { userId, displayName, ...facts, ...more };
}

const PEOPLE = [
  member('ada', 'Ada Lindqvist', { isMe: true, role: 'OWNER' }),
  member('ben', 'Ben Okafor', {
    computers: [{ id: 'mac-ben', name: 'Ben’s MacBook', online: true, lastSeenAt: null, shares: true }],
  }),
  member('chiara', 'Chiara Rossi', { role: 'VIEWER', readOnly: true, computers: [] }),
  member('dana', 'Dana Novak', { role: 'ADMIN' }),
  member('emil', 'Emil Haas'),
];

/** Ada owns it. */
export function scriptedTeam(more: Partial<StandaloneState> = {}): Partial<StandaloneState> {
  const account = { id: 'ada', displayName: 'Ada Lindqvist', avatarUrl: null };
  const seen = { fresh: new Set(['emil']), rings: new Set(['mac-ben']) };
  // What the caller passes in more wins over everything before it, and fresh or rings are
  // replaced, not merged.
  return { available: true, teams: [STUDIO, OWN], current: STUDIO, people: PEOPLE, account, ...seen, ...more };
}
