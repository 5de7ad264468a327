// The end of somebody's time in a workspace: nothing in it is shared with them any longer. What they made there stays, and so does
// whoever came by a link of theirs. The links themselves go on letting people in only where they have left of their own will.
import type { People } from '../accounts/people.ts';
import { leaveDatasets } from '../datasets/dataset-people.ts';
import { noteRemoved } from '../gates/removed-people.ts';
import { doorsOf } from '../gates/workspace-doors.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { keepShares, sharesIn } from './stored-shares.ts';

/** `isRemoved`: somebody else has ended it. */
export function endMembership(workspace: Workspace, person: string, people: People, isRemoved: boolean): void {
  delete workspace.roles[person];
  const shares = sharesIn(workspace);
  const email = people.find('id', person)?.email;
  for (const held of [shares, shares.waiting]) {
    if (!held) continue;
    held.people = held.people.filter((share) => share.person !== person);
    held.invites = held.invites.filter((invite) => invite.status !== 'pending' || invite.email !== email);
    for (const invite of held.invites)
      if (isRemoved && invite.status === 'pending' && invite.by === person) invite.status = 'expired';
  }
  keepShares(workspace);
  leaveDatasets(workspace, person);
  if (!isRemoved) return;
  noteRemoved(workspace, people.find('id', person) ?? { id: person });
  // One that they never needed would let them in again.
  for (const invite of doorsOf(workspace).invites)
    if (invite.status === 'pending' && invite.email === email) invite.status = 'revoked';
}
