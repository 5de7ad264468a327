// An ask is shown the moment it is pressed, as a placeholder, until the service's own takes its place.
import type { AskScope, TeammateAsk } from '../records/asks.ts';
import { isLocalId } from './local-id.ts';

const DAY_MS = 24 * 60 * 60_000;
const ASK_LIVES_DAYS = 7;
/** How far the service's clock may be behind this one. */
const CLOCKS_DIFFER_MS = 60_000;

interface Asked {
  userId: string;
  displayName: string;
  avatarUrl: string | null;
}

export interface AskPress {
  /** This client's own id. */
  clientId: string;
  workspaceId: string;
  scope: AskScope;
  toUserId?: string | null;
  text: string;
  reason?: string | null;
  people: readonly Asked[];
  me: Pick<Asked, 'userId' | 'displayName'>;
  now: number;
  connectionId?: string | null;
}

export function optimisticAsk(press: AskPress): TeammateAsk {
  const { clientId, workspaceId, scope, text, reason, now, connectionId } = press;
  return {
    id: clientId,
    workspaceId,
    scope,
    text,
    reason: reason || null,
    status: 'OPEN',
    createdAt: new Date(now).toISOString(),
    expiresAt: new Date(now + ASK_LIVES_DAYS * DAY_MS).toISOString(),
    targets: askedOf(press).map(({ userId, displayName, avatarUrl }) => ({
      id: `${clientId}:${userId}`,
      ownerId: userId,
      ownerName: displayName,
      ownerAvatarUrl: avatarUrl,
      status: 'waiting',
      delivered: false,
      decidedAt: null,
      delivery: null,
    })),
    ...(connectionId && { via: 'connection', connection: { id: connectionId, firmName: '', role: null } }),
  };
}

function askedOf({ scope, toUserId, people, me }: AskPress): Asked[] {
  if (scope === 'self') return [{ ...me, avatarUrl: null }];
  if (scope !== 'person' || !toUserId) return [];
  const person = people.find(({ userId }) => userId === toUserId);
  return [person ?? { userId: toUserId, displayName: '', avatarUrl: null }];
}

/** Whether the service's ask is the one for which the placeholder stands. */
export function sameAsk(placeholder: TeammateAsk, ask: TeammateAsk): boolean {
  if (!isLocalId(placeholder.id) || isLocalId(ask.id)) return false;
  if (placeholder.workspaceId !== ask.workspaceId || placeholder.scope !== ask.scope) return false;
  if (placeholder.text.trim() !== ask.text.trim()) return false;
  // Only the service knows whom it asked of several.
  if (placeholder.targets.length > 0 && ownersOf(placeholder) !== ownersOf(ask)) return false;
  return !(Date.parse(ask.createdAt) < Date.parse(placeholder.createdAt) - CLOCKS_DIFFER_MS);
}

function ownersOf({ targets }: TeammateAsk): string {
  return targets
    .map(({ ownerId }) => ownerId)
    .toSorted()
    .join();
}
