// What the people of a team may do there.
import type { TeamPerson } from '#shared/teammate/records/teams.ts';

/**
 * Turns a person's role into the keys of its name and its meaning. Roles other than OWNER and
 * ADMIN, such as EDITOR, count as member, and only roleKey tells readers apart.
 */
type Held = Pick<TeamPerson, 'role' | 'readOnly'>;

export function roleKey({ role, readOnly }: Held): string {
  if (role === 'OWNER') return 'teammateStandalone.role.owner';
  if (role === 'ADMIN') return 'teammateStandalone.role.admin';
  return readOnly ? 'teammateStandalone.role.reader' : 'teammateStandalone.role.member';
}

export function roleMeaningKey(role: string): string {
  if (role === 'OWNER') return 'teammateStandalone.role.ownerMeans';
  return role === 'ADMIN' ? 'teammateStandalone.role.adminMeans' : 'teammateStandalone.role.memberMeans';
}
