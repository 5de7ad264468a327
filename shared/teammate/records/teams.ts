// The teams that a person belongs to, and who is in them.

export interface Team {
  /** That of its workspace. */
  id: string;
  name: string;
  /** "personal" for the space that everybody has alone. */
  kind: string;
  /** "OWNER", "ADMIN", or a member's. */
  role: string;
  memberCount: number;
  /** Invites that nobody has taken up yet. */
  pendingInviteCount: number;
  /** Such as "teammate-invite". */
  permissions: Readonly<Record<string, boolean>>;
}

export interface TeamPerson {
  userId: string;
  displayName: string;
  avatarUrl: string | null;
  isMe: boolean;
  role: string;
  /** A member who can't change anything. */
  readOnly: boolean;
  joinedAt?: string;
  computers: TeamComputer[];
}

export interface TeamComputer {
  id: string;
  name: string;
  online: boolean;
  lastSeenAt: string | null;
  /** Folders can be asked for there. */
  shares: boolean;
}
