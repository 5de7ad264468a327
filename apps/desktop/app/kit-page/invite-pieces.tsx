// Inviting people, as its sheet shows it; and the system's permissions, which only Macs and Windows ask for.
import { type ReactNode, useState } from 'react';

import { useTranslation } from '../core/words/provider.tsx';
import { Face } from '../teammate/face.tsx';
import { inviteCalls } from '../teammate/onboarding/invites/invite-calls.ts';
import { type InviteApi, invitesApi } from '../teammate/onboarding/invites/invites-api.ts';
import { InviteSheet } from '../teammate/onboarding/invites/views/invite-sheet.tsx';
import { TextInvites } from '../teammate/onboarding/invites/views/text-invites-view.tsx';
import { YourInvites } from '../teammate/onboarding/invites/views/your-invites.tsx';
import type { PermBridge } from '../teammate/onboarding/setup/perm-bridge.ts';
import { PermissionsRail } from '../teammate/onboarding/setup/permissions-rail.tsx';
import { KitRow } from './kit-row.tsx';

const TEAM = { id: 'studio', name: 'Harbour Studio' };
/**
 * Takes fractions and negative numbers: inDays(0.5) is twelve hours from now, inDays(-2) two days
 * ago. The invitations below get their times once, when the module loads; the service works them
 * out at each call.
 */
const inDays = (days: number) => new Date(Date.now() + days * 24 * 3600_000).toISOString();

/**
 * What both invitations share. It is spread first, so that later keys win: the second one's
 * maxUses of 1 replaces the 10 from here.
 */
const open = { mine: true, createdAt: inDays(-2), maxUses: 10 };
/**
 * A link used twice out of ten with five days left, and an unused mail that runs out in half a
 * day.
 */
const invites = [
  { ...open, id: 'first', kind: 'link', expiresAt: inDays(5), uses: 2 },
  { ...open, id: 'second', kind: 'email', expiresAt: inDays(0.5), uses: 0, maxUses: 1 },
];
/** A service that makes every invitation, and keeps none. */
const service: InviteApi = async (method, path, body) => {
  // Any GET gets this same answer, whatever its path, so an invitation made below never turns up
  // in the list.
  if (method === 'GET') return { invites, rule: { linkUses: 10, days: 7 } };
  // Other writes just succeed. Only a path that ends in /invites goes on to make something.
  if (!path.endsWith('/invites')) return { success: true };
  // The cast checks nothing: a call that gets this far must bring a body, or taking kind out of it
  // throws and the promise is rejected.
  const { kind } = body as { kind: string };
  const id = `made-${Math.random()}`;
  const made = { id, url: 'https://lumivex.example/i#aB3-xY_9kLm2pQ7rS4tU6vW8', expiresAt: inDays(7) };
  const isMail = kind === 'email';
  const team = { workspaceId: TEAM.id, teamName: TEAM.name, teamCreated: false };
  // A mail is for one person, so it gets one use and emailed: true; a link gets ten uses and no
  // emailed. Ten uses and seven days repeat the rule given to GET, and have to be changed along
  // with it.
  return { ...made, ...team, maxUses: isMail ? 1 : 10, emailed: isMail ? true : undefined };
};

/** A Mac that was asked for little so far. */
export const permissions: PermBridge = {
  // This and the fixed platform below make the rail look the same on whichever system the page is
  // opened.
  available: () => true,
  // Four permissions in four different states, so one rail shows them all. The answer is built
  // anew at each call and is always the same.
  state: async () => ({
    platform: 'mac',
    statuses: {
      'folder-documents': 'on',
      'folder-desktop': 'todo',
      'notify-alerts': 'denied',
      photos: 'needs-restart',
    },
    memory: { asked: {}, declined: {} },
    watching: null,
  }),
  // Resolves and changes nothing, so a permission stays as it was after somebody asks to open it.
  // The "allow" step of the first run uses this bridge too.
  open: async () => {},
};

export function InvitePieces(): ReactNode {
  const { t, locale } = useTranslation();
  // One api for the whole piece: the calls below are built over it, and YourInvites gets it
  // directly. Both it and the calls are made once per mount.
  const [api] = useState(() => invitesApi(service));
  const [calls] = useState(() => inviteCalls(null, api));
  // Whatever a view says lands here and is shown in the output element below, where each message
  // replaces the one before.
  const [said, say] = useState('');
  // Shared by InviteSheet and TextInvites, so both make invitations through the same calls and
  // speak into the same output.
  const given = { t, locale, say, calls };
  return (
    <>
      <KitRow name="invite people">
        <div className="qd-sheet" style={{ maxWidth: 460, maxHeight: 'none' }}>
          <div className="qd-body">
            <InviteSheet
              {...given}
              team={TEAM}
              shares
              onDone={() => {}}
              after={<YourInvites t={t} locale={locale} teamId={TEAM.id} say={say} api={api} />}
            />
          </div>
        </div>
        <div style={{ width: '100%', maxWidth: 420 }}>
          <TextInvites {...given} team={TEAM} revoke={async () => {}} go={() => {}} />
          <output>{said}</output>
        </div>
      </KitRow>
      <KitRow name="permissions of the system">
        <PermissionsRail t={t} ready bridge={permissions} />
      </KitRow>
      <KitRow name="faces">
        <Face name="Ada Lindqvist" id="ada" dot="on" ring />
        <Face name="Ben Okafor" id="ben" dot="off" />
        <Face name="Chiara Rossi" id="chiara" size="sm" />
        <Face name="Dana Novak" id="dana" size="lg" />
        <Face name="Harbour Studio" id="studio" team />
      </KitRow>
    </>
  );
}
