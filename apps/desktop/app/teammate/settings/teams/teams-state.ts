// What the settings know of the person's teams.
import type { Team, TeamPerson } from '#shared/teammate/records/teams.ts';

export interface TeamsState {
  /** Undefined until the service has told whether it has teams. */
  available?: boolean;
  teams: readonly Team[];
  /** The one whose people are shown. */
  current: Team | null;
  /** Its people, and the invites that wait. Absent until they were read. */
  people?: readonly TeamPerson[];
  waiting?: readonly TeamInvite[];
  /** Who came while the screen was open, and whose computer did. */
  fresh: ReadonlySet<string>;
  rings: ReadonlySet<string>;
  account: { id: string; displayName: string; avatarUrl: string | null } | null;
  offline: boolean;
  /** Never fails: what was read last stays. */
  reload(): Promise<void>;
  /** Both fail with the service's error. */
  setRole(userId: string, role: 'ADMIN' | 'MEMBER'): Promise<void>;
  makeOwner(userId: string): Promise<void>;
}

export interface TeamInvite {
  id: string;
  email: string | null;
}
