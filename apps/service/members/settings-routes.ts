// What a workspace is called and where it is found, and its end.
import type { AddressAvailability } from '#shared/service/account.ts';
import type { AddressCheck, WorkspaceReset, WorkspaceSettingsRoutes } from '#shared/service/workspace-admin.ts';
import { DISPLAY_NAME_MAX, deriveHandleSlug, HANDLE_SLUG_MAX } from '#shared/text/display-name.ts';
import { ownWorkspaceOf } from '../accounts/own-workspace.ts';
import { members, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { endMembership } from '../sharing/leaving-people.ts';
import { addressProblem } from '../workspaces/address-problem.ts';
import { moveToAddress } from '../workspaces/new-address.ts';
import { NAME_NEEDED, workspaceName } from '../workspaces/new-workspace-route.ts';
import { removeFiles, removeWorkspace } from '../workspaces/removal.ts';
import { summaryFor } from '../workspaces/sample-workspaces.ts';
import { hasOthers, running } from './running.ts';

const MOST_SUGGESTED = 3;
/** All names in other scripts make this address. Nobody needs another name for it: they get the closest free one. */
const WITHOUT_LETTERS = deriveHandleSlug('');
/**
 * Only the start of the data URL is matched, so this limits the stated type and the encoding, not
 * what the bytes hold.
 */
const PICTURE = /^data:image\/(?:webp|jpeg|png);base64,/;
/**
 * Counted in characters of the whole data URL. Base64 spends four characters on three bytes, so
 * about 750,000 bytes of picture fit.
 */
const PICTURE_MAX = 1_000_000;

export function settingsRoutes(world: World): RoutesFor<WorkspaceSettingsRoutes> {
  const { workspaces, changed } = world;
  const isTaken = (slug: string) => workspaces.some((one) => one.slug === slug);
  const problemWith = (slug: string, workspaceId?: string) => addressProblem(workspaces, slug, workspaceId);

  return {
    'GET /workspaces/slug-available': signedIn(({ person, query }): AddressCheck & AddressAvailability => {
      // A request without an address is tested like one with an empty address.
      const slug = query.get('slug') ?? '';
      const name = query.get('name')?.trim();
      // With a name, the person's own workspace is meant.
      const own = query.get('excludeId') ?? (name ? ownWorkspaceOf(workspaces, person)?.id : undefined);
      const reason = problemWith(slug, own);
      if (!reason || (name && slug === WITHOUT_LETTERS)) return { available: true };
      // Counts upwards from 2 until enough wishes are without a problem: if "Quay 2" has one,
      // "Quay 3" is tried next. There is no upper bound, so the number has to show in the address,
      // which is what the shortened base is for. No workspace id goes along here, unlike in the
      // first test.
      const free = (wanted: string, most: number) => {
        const base = withRoomForNumber(wanted);
        const found: string[] = [];
        for (let number = 2; found.length < most; number++) {
          const wish = `${base} ${number}`;
          if (!problemWith(deriveHandleSlug(wish))) found.push(wish);
        }
        return found;
      };
      // Other addresses are offered only where this one is taken; any other problem gets an empty
      // list. The wishes are names with a space and a number, so they are turned into addresses
      // first.
      const suggestions = isTaken(slug) ? free(slug, MOST_SUGGESTED).map(deriveHandleSlug) : [];
      return { available: false, reason, suggestions, ...(name && { freeName: free(name, 1)[0] }) };
    }),
    'PATCH /workspaces/:workspace': members('ADMIN', async ({ workspace, person, json }) => {
      if (person.isGuest) return refusal(403, 'Make an account first.');
      // The defaults stand in only for fields that are left out. An avatarUrl sent as null or as
      // empty text takes the picture away.
      const { name = workspace.name, slug = workspace.slug, avatarUrl = workspace.avatarUrl } = await json();
      const title = workspaceName(name);
      if (!title) return refusal(400, NAME_NEEDED);
      // An unchanged address isn't tested again, so a new title or picture can't fail because of
      // it.
      const problem = slug === workspace.slug ? null : problemWith(String(slug), workspace.id);
      if (problem) return refusal(409, problem);
      const picture = avatarUrl ? String(avatarUrl) : null;
      if (picture && (!PICTURE.test(picture) || picture.length > PICTURE_MAX)) {
        return refusal(400, 'This picture can’t be used. Choose a smaller one.');
      }
      // The first write comes after all refusals, so a refused request leaves name, picture and
      // address as they were.
      Object.assign(workspace, { name: title, avatarUrl: picture });
      if (slug !== workspace.slug) {
        // The old address has to be kept before the move, because the event names both and reads
        // the new one from the workspace afterwards.
        const filePath = workspace.slug;
        await moveToAddress(world, workspace, String(slug));
        changed(workspace, { type: 'rename', filePath, newPath: workspace.slug });
      }
      return summaryFor(person, workspace);
    }),
    'POST /workspaces/:workspace/reset': members('OWNER', async ({ workspace, person, json }) => {
      const { deleteFiles, deleteUsers } = await json();
      if (person.isGuest) return refusal(403, 'Make an account first.');
      // Tested before anything is removed, so that a refused request hasn't already deleted the
      // files. Deleting files alone is open to an owner here too.
      if (deleteUsers && workspace.kind !== 'STANDARD' && !hasOthers(workspace)) {
        return refusal(403, 'This workspace is for one person.');
      }
      // A list of its own, taken before memberships end: neither the loop nor the number in the
      // answer depends on what happens to the roles meanwhile.
      const others = Object.keys(workspace.roles).filter((id) => id !== person.id);
      const answer: WorkspaceReset = { foldersDeleted: 0, usersRemoved: 0 };
      if (deleteFiles) answer.foldersDeleted = await removeFiles(workspace);
      for (const id of deleteUsers ? others : []) endMembership(workspace, id, world.people, true);
      if (deleteUsers) answer.usersRemoved = others.length;
      return answer;
    }),
    'DELETE /workspaces/:workspace': running('OWNER', ({ workspace }) => removeWorkspace(world, workspace)),
  };
}

/** Addresses are cut off, and a number behind a longer name would never be in its own. Some letters make several there. */
function withRoomForNumber(name: string): string {
  // Spreading splits by code points, so a letter outside the basic plane isn't cut in half.
  const letters = [...name].slice(0, DISPLAY_NAME_MAX);
  // Six characters of the address stay free for what the number adds. Letters go one at a time and
  // the address is derived anew each time, since its length can't be told from the number of
  // letters.
  while (deriveHandleSlug(letters.join('')).length > HANDLE_SLUG_MAX - 6) letters.pop();
  return letters.join('').trimEnd();
}
