// What people may do with a folder, and which of two roles counts.
import type { InheritedSection, ItemMember, ItemRole } from '#shared/service/sharing.ts';

export const ROLE_RANK: Readonly<Record<ItemRole, number>> = { OWNER: 3, EDITOR: 2, VIEWER: 1 };

/** The first one, unless the second allows more. */
export function maxRole<Role extends string>(first: Role, second: Role): Role {
  return rankOf(first) >= rankOf(second) ? first : second;
}

function rankOf(role: string): number {
  return Object.hasOwn(ROLE_RANK, role) ? ROLE_RANK[role as ItemRole] : 0;
}

export interface InheritedEntry extends ItemMember {
  key: string;
  /** This folder was given to them too, with more rights than they have from above. */
  isUpgraded: boolean;
}

/** Who comes through a folder above, with what they may do here. */
export function inheritedEntries(
  { folderId, members }: InheritedSection,
  direct: readonly ItemMember[],
): InheritedEntry[] {
  return members.map((member) => {
    const own = direct.find(({ userId }) => userId === member.userId);
    const role = own ? maxRole(member.role, own.role) : member.role;
    return { ...member, key: `${folderId}:${member.userId}`, role, isUpgraded: role !== member.role };
  });
}
