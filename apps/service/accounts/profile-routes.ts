// What people tell of themselves, and the end of an account.
import {
  type AccountFields,
  type AiSharingRoutes,
  isAnnouncementId,
  type ProfileRoutes,
} from '#shared/service/account.ts';
import { validateDisplayName } from '#shared/text/display-name.ts';
import { members, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { beginWith, firstPage } from '../workspaces/new-workspace-route.ts';
import { removeWorkspace } from '../workspaces/removal.ts';
import { nameAddress, welcome } from './own-workspace.ts';
import { profileOf } from './people.ts';
import { withCookies } from './sessions.ts';

const MOST_CHARACTERS = 2000;
const MOST_ANNOUNCEMENTS = 500;

export function profileRoutes(world: World): RoutesFor<Omit<ProfileRoutes, 'GET /auth/me'> & AiSharingRoutes> {
  const { people, sessions, workspaces } = world;

  return {
    'PATCH /account/profile': signedIn(async ({ person, json }) => {
      const wish = await json();
      const changes: Partial<AccountFields> = {};
      if (wish.displayName !== undefined) {
        const name = validateDisplayName(wish.displayName);
        if (!name.ok) return refusal(400, name.reason);
        changes.displayName = name.value;
      }
      for (const field of ['firstName', 'lastName', 'phone', 'aboutMe', 'countryCode', 'locale'] as const) {
        if (typeof wish[field] === 'string') changes[field] = wish[field].trim().slice(0, MOST_CHARACTERS);
      }
      const { textSize } = wish;
      if (textSize === 'small' || textSize === 'medium' || textSize === 'large') changes.textSize = textSize;
      const isNewName = changes.displayName !== undefined && changes.displayName !== person.displayName;
      // Whoever has typed it, or left it in its field, has looked at it.
      const isConfirmed = wish.confirmName === true || changes.displayName !== undefined;
      const wasGuessed = person.nameToConfirm === true;
      people.change(person, { ...changes, ...(isConfirmed && { nameToConfirm: false }) });
      await welcome(world, person);
      // The address that a guest had says nothing of them.
      const isNamed = isNewName || (isConfirmed && wasGuessed && person.id.startsWith('guest'));
      const workspaceSlugRenames = isNamed ? await nameAddress(world, person) : [];
      return { ...profileOf(person), workspaceSlugRenames };
    }),
    'DELETE /account': signedIn(async ({ person }) => {
      const left = workspaces.find(({ kind, roles }) => {
        const owners = Object.values(roles).filter((role) => role === 'OWNER').length;
        return (
          kind === 'STANDARD' && roles[person.id] === 'OWNER' && owners === 1 && Object.keys(roles).length > 1
        );
      });
      if (left) {
        return refusal(
          409,
          `“${left.name}” would have no owner. Make somebody else its owner first, or delete it.`,
        );
      }
      // In one step with that look: files take a while to remove, and nobody is to come into a team meanwhile that nobody runs.
      for (const { kind, roles } of workspaces) {
        // Their own one goes with them, whoever else may read in it.
        const isTheirs = kind === 'PERSONAL' && roles[person.id] === 'OWNER';
        for (const id of isTheirs ? Object.keys(roles) : [person.id]) delete roles[id];
      }
      const empty = workspaces.filter(({ roles }) => Object.keys(roles).length === 0);
      await Promise.all(empty.map((workspace) => removeWorkspace(world, workspace)));
      sessions.endAllOf(person);
      people.remove(person);
      return withCookies(Response.json({ success: true }), null);
    }),
    'POST /announcements/seen': signedIn(async ({ person, json }) => {
      const { id } = await json();
      if (typeof id !== 'string' || !isAnnouncementId(id)) return refusal(400, 'There is no such announcement');
      const before = (person.seenAnnouncements ?? []).filter((one) => one !== id);
      people.change(person, { seenAnnouncements: [...before, id].slice(-MOST_ANNOUNCEMENTS) });
    }),
    /** Whether the person's words may go to AI providers. */
    'GET /ai/acknowledgments': signedIn(({ person: { aiAllowedAt = null } }) => ({
      acknowledged: aiAllowedAt !== null,
      acceptedAt: aiAllowedAt,
    })),
    'POST /ai/acknowledgments': signedIn(({ person }) => {
      people.change(person, { aiAllowedAt: new Date().toISOString() });
    }),
    'DELETE /ai/acknowledgments': signedIn(({ person }) => people.change(person, { aiAllowedAt: null })),
    /** The page of the person's own workspace begins with what they say of themselves. */
    'POST /workspaces/:workspace/profile/generate': members('OWNER', async ({ workspace, person, json }) => {
      const { bio } = await json();
      if (typeof bio !== 'string' || !bio.trim()) return refusal(400, 'Say a few words about yourself.');
      const about = bio.slice(0, MOST_CHARACTERS);
      await beginWith(world, workspace, '', firstPage(person.displayName, about));
      return { started: true };
    }),
  };
}
