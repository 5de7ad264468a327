// Invitations into a team, and finding people whom one knows already.

export interface NewInvite {
  /** Of one's own space: then there is a new team. */
  workspaceId: string;
  kind: 'link' | 'email';
  email?: string;
  /** The language of the mail. */
  locale?: string;
  /** How the link leaves: "messages" as a text message. */
  via?: string;
}

/** The link is told once, to whoever has made it. */
export interface MadeTeamInvite {
  id: string;
  url: string;
  expiresAt: string;
  /** How many people it admits. */
  maxUses: number;
  workspaceId: string;
  teamName: string;
  teamCreated: boolean;
  /** Of a mailed one: whether the mail has left. */
  emailed?: boolean;
}

/** One that still admits somebody. */
export interface OpenTeamInvite {
  id: string;
  kind: NewInvite['kind'];
  /** The caller has made it. */
  mine: boolean;
  createdAt: string;
  expiresAt: string;
  uses: number;
  maxUses: number;
}

export interface InviteRule {
  linkUses: number;
  days?: number;
}

export interface RedeemedInvite {
  /** "self": the person's own; "pending": an admin has to let them in; "joined": they are in. */
  status: 'self' | 'pending' | 'joined';
  inviter: { userId: string; displayName: string };
  workspaceId: string;
  teamName: string;
}

export interface GrowSettings {
  /** Whoever has the person's number in their contacts finds them. */
  findable: boolean;
  hasNumber: boolean;
  /** Enough of it to know it again. */
  numberHint: string | null;
  /** The number's country, as it is dialled: "44". */
  cc: string | null;
}

/** So many numbers are asked about at once. */
export const GROW_BATCH = 500;

export interface NumberMatch {
  /** SHA-256 of the number in its international form. */
  h: string;
  name: string;
}

/** Somebody who has come by an invitation of the person's. */
export interface JoinedFriend {
  userId: string;
  displayName: string;
  workspaceId: string;
  joinedAt: string;
}
