// Folders that were shared with an address without an account. Its owner makes one with the link, and the folder is open.

import { leafOf } from '#shared/files/drive-path.ts';
import type { ShareInviteContext } from '#shared/service/gates.ts';
import { validateDisplayName } from '#shared/text/display-name.ts';
import { countInvited } from '../accounts/invitations.ts';
import { nameAddress, welcome } from '../accounts/own-workspace.ts';
import { hashOf, PASSWORD_MIN } from '../accounts/passwords.ts';
import { type Call, everybody, type Routes, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { type InviteShare, sharesIn } from '../sharing/stored-shares.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { keptOut } from './join-routes.ts';
import { isBlocked } from './workspace-doors.ts';

/**
 * The world's people and sessions are taken once here, but the workspaces come with each call, so
 * a token is looked up afresh on every request.
 */
export function shareInviteRoutes(world: World): Routes {
  const { people, sessions } = world;
  // Looks through the stored shares of each workspace the call carries and gives the first invite
  // with this token. Workspaces without a match yield an undefined invite, which the last find
  // drops, so the `!` holds for whatever is returned; an unknown token gives undefined.
  const inviteIn = ({ param, workspaces }: Call): { workspace: Workspace; invite: InviteShare } | undefined =>
    workspaces
      .map((workspace) => ({
        workspace,
        invite: sharesIn(workspace).invites.find(({ token }) => token === param('token'))!,
      }))
      .find(({ invite }) => invite);

  return {
    'GET /share-invites/:token': everybody((call): ShareInviteContext => {
      const found = inviteIn(call);
      if (!found) return { status: 'not_found' };
      const { status, email, rel, by } = found.invite;
      // Drive paths begin with the workspace's slug, while rel is the path below it: slug "chiara"
      // and rel "Press kit" make "chiara/Press kit".
      const folderPath = `${found.workspace.slug}/${rel}`;
      const sharedBy = people.find('id', by)?.displayName;
      const alreadyRegistered = people.find('email', email) !== null;
      return { status, alreadyRegistered, email, folderPath, folderName: leafOf(folderPath), sharedBy };
    }),
    'POST /share-invites/:token/redeem': everybody(async (call) => {
      const { displayName, password, locale } = await call.json();
      const name = validateDisplayName(displayName);
      const isLong = String(password ?? '').length >= PASSWORD_MIN;
      // Hashing is awaited before the invite is looked up. From the lookup to the change of the
      // new person nothing else is awaited, so two redeems of one link can't both get past the
      // checks. A password that is too short leaves an empty string, which is refused further
      // down.
      const kept = isLong ? await hashOf(String(password)) : '';
      // The empty object lets an unknown token be taken apart as well; it then gets the same 410
      // as an invite that is no longer pending.
      const { workspace, invite } = inviteIn(call) ?? {};
      if (!workspace || invite?.status !== 'pending')
        return refusal(410, 'This link has been used already. Sign in instead.');
      if (isBlocked(workspace, invite.email)) return keptOut();
      if (people.find('email', invite.email))
        return refusal(409, 'This address has an account. Sign in instead.');
      // Comes after the checks of the link, so somebody with a used link hears about that rather
      // than about their password.
      if (!name.ok || !kept) return refusal(400, 'A name and a password of 8 characters are needed');
      const person = people.addGuest();
      // With the address confirmed, all that was shared with it is open.
      people.change(person, {
        email: invite.email,
        displayName: name.value,
        isGuest: false,
        emailVerified: true,
        locale: typeof locale === 'string' ? locale : null,
        password: kept,
      });
      await welcome(world, person);
      await nameAddress(world, person);
      await countInvited(world, call.request, person);
      return sessions.signIn(person, { isNewUser: true, folderPath: `${workspace.slug}/${invite.rel}` });
    }),
  };
}
