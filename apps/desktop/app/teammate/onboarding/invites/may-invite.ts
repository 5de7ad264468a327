// Who may invite people, and into which team.
import { isTeammateAlone } from '../../../core/address/teammate-address.ts';
import type { TeammateState } from '../../model/model-state.ts';
import { isAlone } from '../layer/context-from.ts';
import type { InviteTeam } from './views/invite-sheet.tsx';

type Spaces = Pick<TeammateState, 'me' | 'workspaces' | 'workspaceId'>;

/** Where the teammate stands alone, its teams have sheets of their own. */
export function mayInvite(state: Spaces): boolean {
  return state.me !== null && !isAlone(state) && !isTeammateAlone() && spaceOf(state)?.canInvite !== false;
}

/** Whoever invites from their own space gets a team for it, which has no name yet. */
export function teamOf(state: Spaces, newTeam: string): InviteTeam | null {
  const space = spaceOf(state);
  return space ? { id: space.id, name: space.kind === 'PERSONAL' ? newTeam : space.name } : null;
}

function spaceOf({ workspaces, workspaceId }: Spaces) {
  return workspaces.find(({ id }) => id === workspaceId);
}
