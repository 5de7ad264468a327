// What the settings know of the person's teams.
import type { OpenTeamInvite } from '#shared/teammate/records/invites.ts';
import type { Team, TeamPerson } from '#shared/teammate/records/teams.ts';
import type { InviteCalls } from '../../onboarding/invites/invite-calls.ts';

export interface TeamsState {
  /** Undefined until the service has told whether it has teams. */
  available?: boolean;
  /** The newest read has failed: what isn't here may be there. */
  hasFailed?: boolean;
  teams: readonly Team[];
  /** The one whose people are shown. */
  current: Team | null;
  /** Its people, and the invites that wait. Absent until they were read. */
  people?: readonly TeamPerson[];
  waiting?: readonly OpenTeamInvite[];
  /** Who came while the screen was open, and whose computer did. */
  fresh: ReadonlySet<string>;
  rings: ReadonlySet<string>;
  account: { id: string; displayName: string; avatarUrl: string | null } | null;
  offline: boolean;
  invites?: InviteCalls;
  /** Never fails: what was read last stays. */
  reload(): Promise<void>;
  /** Both fail with the service's error. */
  setRole(userId: string, role: 'ADMIN' | 'MEMBER'): Promise<void>;
  makeOwner(userId: string): Promise<void>;
}

/** Nobody but the person is there, and nobody is expected. */
export function teamIsEmpty({ current, people, waiting }: TeamsState): boolean {
  const count = people?.length ?? current?.memberCount ?? 0;
  return count <= 1 && !(waiting?.length ?? current?.pendingInviteCount);
}
