// What the person has changed in the share dialog and not applied yet, and the list of people as it will be then.
import type { ItemAccess, ItemMember, ItemRole } from '#shared/service/sharing.ts';

export type PendingChange =
  | { kind: 'add'; emailOrUserId: string; tempId: string; role: ItemRole }
  | { kind: 'role'; userId: string; role: ItemRole }
  | { kind: 'remove'; userId: string };

export interface ShareEntry extends ItemMember {
  key: string;
  /** "new-pending": they have no access yet. "invited": they have no account yet; the id is their address. */
  state: 'member' | 'invited' | 'new-pending';
  isRemoved: boolean;
}

export function queueAddition(
  changes: readonly PendingChange[],
  emailOrUserId: string,
  role: ItemRole,
): PendingChange[] {
  return [
    ...withoutAdditionOf(changes, emailOrUserId),
    { kind: 'add', emailOrUserId, role, tempId: crypto.randomUUID() },
  ];
}

/** They have access now, or it is no longer wanted. */
export function withoutAdditionOf(changes: readonly PendingChange[], emailOrUserId: string): PendingChange[] {
  const target = emailOrUserId.toLowerCase();
  return changes.filter((change) => change.kind !== 'add' || change.emailOrUserId.toLowerCase() !== target);
}

export function changeRole(
  changes: readonly PendingChange[],
  entry: ShareEntry,
  role: ItemRole,
): PendingChange[] {
  if (entry.state === 'new-pending')
    return changes.map((change) => (isAdditionOf(change, entry) ? { ...change, role } : change));
  return [...withoutChangesOf(changes, entry), { kind: 'role', userId: entry.userId, role }];
}

export function removeEntry(changes: readonly PendingChange[], entry: ShareEntry): PendingChange[] {
  if (entry.state === 'new-pending') return changes.filter((change) => !isAdditionOf(change, entry));
  return [...withoutChangesOf(changes, entry), { kind: 'remove', userId: entry.userId }];
}

/** The entry is again as the service knows it. */
export function withoutChangesOf(changes: readonly PendingChange[], { userId }: ShareEntry): PendingChange[] {
  return changes.filter((change) => change.kind === 'add' || change.userId !== userId);
}

/** New people first, then those who have access, then the addresses that were invited. */
export function entriesOf(access: ItemAccess | null, changes: readonly PendingChange[]): ShareEntry[] {
  const added = changes.flatMap((change): ShareEntry[] => {
    if (change.kind !== 'add') return [];
    const { tempId, emailOrUserId, role } = change;
    const person = { userId: emailOrUserId, displayName: emailOrUserId, email: null, avatarUrl: null };
    return [{ ...person, key: tempId, role, state: 'new-pending', isRemoved: false }];
  });
  const members = (access?.members ?? []).map((member) => ({ ...member, state: 'member' as const }));
  const invited = (access?.invited ?? []).map(({ email, role }) => ({
    userId: email,
    role,
    displayName: email,
    email,
    avatarUrl: null,
    state: 'invited' as const,
  }));
  const known = [...members, ...invited].map((entry): ShareEntry => {
    const change = changes.find((one) => one.kind !== 'add' && one.userId === entry.userId);
    const role = change?.kind === 'role' ? change.role : entry.role;
    return { ...entry, key: entry.userId, role, isRemoved: change?.kind === 'remove' };
  });
  return [...added, ...known];
}

function isAdditionOf(change: PendingChange, { key }: ShareEntry): boolean {
  return change.kind === 'add' && change.tempId === key;
}
