// The doors of the sample studio: invitations and codes in every state that people can meet. Their codes stay the same, so
// that their links can be kept.
import { PEOPLE } from '../accounts/people.ts';
import { SAMPLE_DELIVERIES, SAMPLE_REQUESTS } from '../sharing/sample-decisions.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { addInvite, addJoinCode, ask, doorsOf } from './workspace-doors.ts';

/** By what people meet there. */
export const SAMPLE_GATES: readonly { label: string; path: string }[] = [
  { label: 'An invitation into the studio', path: '/invite?token=invite-sample' },
  { label: 'An invitation that was accepted', path: '/invite?token=invite-accepted' },
  { label: 'An invitation that was taken back', path: '/invite?token=invite-revoked' },
  { label: 'The studio’s join link', path: '/join/join-harbour' },
  { label: 'The same, joining at once', path: '/join-link/join-harbour' },
  { label: 'A join code that an admin decides about', path: '/join/ask-harbour' },
  { label: 'A join code for one person', path: '/join/once-harbour' },
  { label: 'A join code that was turned off', path: '/join/old-harbour' },
  { label: 'An invitation to the studio’s people and their files', path: '/i#sample-invitation-by-dana' },
  { label: 'The same, which an admin decides about', path: '/i#sample-invitation-by-ben' },
  { label: 'The same, expired', path: '/i#sample-invitation-of-old' },
  { label: 'A folder for somebody without an account', path: '/share-invite?token=share-sample' },
  { label: 'The same, used already', path: '/share-invite?token=share-consumed' },
  { label: 'The same, expired', path: '/share-invite?token=share-expired' },
  { label: 'A share link', path: '/s/press-kit' },
  { label: 'A share link to something that was deleted', path: '/s/link-gone' },
  { label: 'A share link that was turned off', path: '/s/link-off' },
  ...SAMPLE_REQUESTS.map(({ id, label }) => ({ label, path: `/access-request/${id}` })),
  ...SAMPLE_DELIVERIES.map(({ id, label }) => ({ label, path: `/folder-delivery/${id}` })),
  { label: 'A sign-in from the command line', path: '/cli-auth?code=LUMI-2468' },
  { label: 'A sign-in from the teammate’s agent', path: '/cli-auth?code=TEAM-1357' },
  { label: 'A page for a class', path: '/a/COAST7' },
  { label: 'A page for a class that is closed', path: '/a/TIDES7' },
];

/**
 * Gives one workspace, ws-harbour, its sample invitations, codes and a waiting request, and does
 * nothing where that workspace is absent. It changes the doors in place, and has to run before the
 * links listed in SAMPLE_GATES can work.
 */
export function fillSampleDoors(workspaces: readonly Workspace[]): void {
  const studio = workspaces.find(({ id }) => id === 'ws-harbour');
  if (!studio) return;
  const doors = doorsOf(studio);
  // A single code already there stops everything below, so a second run neither doubles the
  // invitations nor overwrites the link, domains and confirmation.
  if (doors.codes.length > 0) return;
  // Has to match the path /join/join-harbour in SAMPLE_GATES, as the tokens and codes below have
  // to match theirs.
  doors.linkCode = 'join-harbour';
  doors.allowedDomains = ['harbour.test'];
  doors.confirmation = {
    message: 'Good to have you here! Read the plan of the spring fair first, then say hello in the posts.',
    linkUrl: 'https://example.com/harbour-studio',
    linkLabel: 'How we work',
    imageUrl: null,
  };
  for (const [token, email, status] of [
    ['invite-sample', 'nora.lind@example.com', 'pending'],
    ['invite-accepted', 'ben@lumivex.test', 'accepted'],
    ['invite-revoked', 'old.address@example.com', 'revoked'],
  ] as const) {
    // The invitation is made first, then its token and status are replaced on the object that
    // addInvite returns. That object has to be the stored entry itself, or the sample links would
    // find nothing.
    Object.assign(addInvite(studio, email, 'EDITOR'), { token, status });
  }
  // What the three codes have in common; as const keeps VIEWER a literal type instead of a plain
  // string.
  const plain = { role: 'VIEWER', label: '', maxUses: null, autoAccept: true } as const;
  // Later properties win over plain: ask-harbour ends up as EDITOR with autoAccept false, while
  // once-harbour stays a VIEWER code that joins at once but has maxUses 1.
  for (const [code, wish] of [
    ['ask-harbour', { ...plain, role: 'EDITOR', label: 'Helpers at the fair', autoAccept: false }],
    ['once-harbour', { ...plain, label: 'For the photographer', maxUses: 1 }],
    ['old-harbour', { ...plain, label: 'Last year' }],
  ] as const) {
    // Object.assign skips a source that is false, so only old-harbour has its status changed.
    // Being revoked, it leads to the message that the link was turned off.
    Object.assign(addJoinCode(studio, wish), { code }, code === 'old-harbour' && { status: 'revoked' });
  }
  const emil = PEOPLE.find(({ id }) => id === 'emil')!;
  // Leaves one request waiting for the admins, unless emil has a role there already and so has
  // nothing to ask for.
  if (!studio.roles[emil.id]) ask(studio, emil);
}
