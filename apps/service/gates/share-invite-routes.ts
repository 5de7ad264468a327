// Folders that were shared with an address without an account. Its owner makes one with the link, and the folder is open.

import { leafOf } from '#shared/files/drive-path.ts';
import type { ShareInviteContext } from '#shared/service/gates.ts';
import { welcome } from '../accounts/own-workspace.ts';
import { hashOf } from '../accounts/passwords.ts';
import { type Call, everybody, type Routes, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { addReader } from '../sharing/shared-folders.ts';

interface ShareInvite {
  email: string;
  folderPath: string;
  sharedBy: string;
  status: 'pending' | 'consumed' | 'expired';
}

export function shareInviteRoutes(world: World): Routes {
  const { people, sessions } = world;
  const kit = { folderPath: 'chiara/Press kit', sharedBy: 'Chiara Rossi' };
  const invites = new Map<string, ShareInvite>([
    ['share-sample', { ...kit, email: 'mira.holt@example.com', status: 'pending' }],
    ['share-consumed', { ...kit, email: 'ben@lumivex.test', status: 'consumed' }],
    ['share-expired', { ...kit, email: 'last.year@example.com', status: 'expired' }],
  ]);
  const inviteIn = ({ param }: Call) => invites.get(param('token'));

  return {
    'GET /share-invites/:token': everybody((call): ShareInviteContext => {
      const invite = inviteIn(call);
      if (!invite) return { status: 'not_found' };
      const { status, email, folderPath, sharedBy } = invite;
      const alreadyRegistered = people.find('email', email) !== null;
      return { status, alreadyRegistered, email, folderPath, folderName: leafOf(folderPath), sharedBy };
    }),
    'POST /share-invites/:token/redeem': everybody(async (call) => {
      const invite = inviteIn(call);
      const { displayName, password, locale } = await call.json();
      if (invite?.status !== 'pending')
        return refusal(410, 'This link has been used already. Sign in instead.');
      if (people.find('email', invite.email))
        return refusal(409, 'This address has an account. Sign in instead.');
      if (typeof displayName !== 'string' || !displayName.trim() || String(password ?? '').length < 8) {
        return refusal(400, 'A name and a password of 8 characters are needed');
      }
      const person = people.addGuest();
      people.change(person, {
        ...{ email: invite.email, displayName: displayName.trim(), isGuest: false, emailVerified: true },
        ...{ locale: typeof locale === 'string' ? locale : null, password: hashOf(String(password)) },
      });
      await welcome(world, person);
      invite.status = 'consumed';
      addReader(invite.folderPath, person.id);
      return sessions.signIn(person, { isNewUser: true, folderPath: invite.folderPath });
    }),
  };
}
