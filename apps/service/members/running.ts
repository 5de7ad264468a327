// Who may run a workspace with others. Nobody shares the workspace that is theirs alone, but whoever was let into one can be taken out.
import { type Done, rolesToGive } from '#shared/service/workspace-admin.ts';
import { doorsOf } from '../gates/workspace-doors.ts';
import { type MembersCall, members, type Route } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Role, Workspace } from '../workspaces/sample-workspaces.ts';

/** For those who have at least this role in a shared workspace, and an account. */
export function running<Answer>(
  role: Role,
  answer: (call: MembersCall) => Answer,
  isOpen = (_workspace: Workspace) => false,
): Route<Answer | Response> {
  return members(role, (call): Answer | Response => {
    if (call.person.isGuest) return refusal(403, 'Make an account first.');
    if (call.workspace.kind !== 'STANDARD' && !isOpen(call.workspace))
      return refusal(403, 'This workspace is for one person.');
    return answer(call);
  });
}

/** The same, also where others were let into somebody's own workspace. */
export function amongOthers<Answer>(
  role: Role,
  answer: (call: MembersCall) => Answer,
): Route<Answer | Response> {
  return running(role, answer, hasOthers);
}

/** Whom they have blocked may be the last one who was there. */
export function hasOthers(workspace: Workspace): boolean {
  return Object.keys(workspace.roles).length > 1 || doorsOf(workspace).blocked.length > 0;
}

/** The role that a request asks for, when the one who asks may give it. */
export function givenRole({ workspace, person }: MembersCall, wanted: unknown): Role | null {
  return rolesToGive(workspace.roles[person.id]!).find((role) => role === wanted) ?? null;
}

export const NOT_YOURS_TO_GIVE = 'You can only give and change roles below your own.';

/** An owner who makes somebody else the owner is an admin from then on: there is always one. */
export function giveRole(call: MembersCall, member: string, wanted: unknown): Done | Response {
  const { roles } = call.workspace;
  const role = givenRole(call, wanted);
  if (wanted === 'OWNER' && call.workspace.kind !== 'STANDARD') return refusal(403, NOT_YOURS_TO_GIVE);
  if (!Object.hasOwn(roles, member)) return refusal(404, 'They don’t belong to this workspace any more.');
  if (wanted === 'OWNER' && roles[call.person.id] === 'OWNER') {
    Object.assign(roles, { [call.person.id]: 'ADMIN' }, { [member]: 'OWNER' });
    return { success: true };
  }
  if (!role || !givenRole(call, roles[member])) return refusal(403, NOT_YOURS_TO_GIVE);
  roles[member] = role;
  return { success: true };
}
