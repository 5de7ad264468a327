// What a member of a workspace may do there.

export type MemberRole = 'OWNER' | 'ADMIN' | 'EDITOR' | 'VIEWER';

const ROLES: readonly MemberRole[] = ['OWNER', 'ADMIN', 'EDITOR', 'VIEWER'];

/** Whoever has a role that nobody knows may read. */
export function normalizeRole(role: unknown): MemberRole {
  return ROLES.find((known) => known === String(role).toUpperCase()) ?? 'VIEWER';
}
