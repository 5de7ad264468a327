// Whether somebody is new in a team, seen by whoever was there before.

const JUST_JOINED_MS = 7 * 24 * 60 * 60_000;

export interface Member {
  isMe: boolean;
  role?: string | null;
  joinedAt?: string | null;
}

export function justJoined(
  { isMe, role, joinedAt }: Member,
  viewerJoinedAt: string | null,
  now: number,
): boolean {
  if (isMe || role === 'OWNER' || !viewerJoinedAt) return false;
  const joined = Date.parse(joinedAt ?? '');
  return joined > Date.parse(viewerJoinedAt) && joined > now - JUST_JOINED_MS && joined <= now;
}
