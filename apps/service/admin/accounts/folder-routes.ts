// The folders of a workspace, and whom the staff let into one in its owner's place.
import { FOLDER_ROLES, type FolderForStaff } from '#shared/service/admin/accounts.ts';
import { isBlocked } from '../../gates/workspace-doors.ts';
import type { PersonsCall, Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { givePerson, sharedRole, sharesIn } from '../../sharing/stored-shares.ts';
import { folderIdOf, folderOfId } from '../../workspaces/folder-ids.ts';
import { auditOf } from '../audit.ts';
import { staff } from '../staff-route.ts';
import { lookupReason } from './lookup-reason.ts';

/**
 * Two staff routes for one workspace: the list of its folders with the people they are shared
 * with, and the granting of a share. The list gives out the folder ids that the second route takes
 * back in its address. A grant passes a row of checks that end in a refusal before anything is
 * written; after them come the audit entry, the share, the notice and the message, in that order.
 */
export function folderStaffRoutes(world: World): Routes {
  const { people, workspaces, notices, outbox } = world;
  const audit = auditOf(world);
  // Gives undefined for an unknown id, so a handler has to answer with noWorkspace before it goes
  // on.
  const workspaceIn = ({ param }: PersonsCall) => workspaces.find(({ id }) => id === param('workspace'));

  return {
    'GET /sys-admin/workspaces/:workspace/folders': staff('admin', async (call) => {
      const workspace = workspaceIn(call);
      if (!workspace) return noWorkspace();
      const { people: shares } = sharesIn(workspace);
      const items = await workspace.store.list('');
      // Loose files and folders whose name starts with a dot are left out.
      const folders = items.filter(({ name, type }) => type === 'folder' && !name.startsWith('.'));
      return {
        folders: folders.map(({ name, path }): FolderForStaff => {
          const rel = workspace.store.relOf(path);
          // Only a share of exactly this folder counts, not one of a folder above or inside it. A
          // share whose person can't be found gives an empty list, which flatMap drops.
          const members = shares.flatMap((share) => {
            const person = share.rel === rel && people.find('id', share.person);
            return person ? { displayName: person.displayName, email: person.email, role: share.role } : [];
          });
          return { id: folderIdOf(workspace, rel), name, members };
        }),
      };
    }),

    'POST /sys-admin/workspaces/:workspace/folders/:folder/members': staff('admin', async (call) => {
      const workspace = workspaceIn(call);
      if (!workspace) return noWorkspace();
      const id = call.param('folder');
      // The id is resolved among this one workspace alone, so that a folder of another one can't
      // be reached under this address.
      const folder = folderOfId([workspace], id);
      if (!folder) return refusal(404, 'This folder isn’t there any more.');
      const { email, role: wish } = await call.json();
      // Finding the role in the list, instead of just testing for it, gives a value of the right
      // type. A wish that isn't in the list ends as 400.
      const role = FOLDER_ROLES.find((one) => one === wish);
      if (!role) return refusal(400, 'Choose what they may do.');
      // The keys of roles are the ids of the workspace's people. The reason comes from this staff
      // member's latest lookup of one of them, and is used again in the audit entry below.
      const why = lookupReason(audit, call.person, Object.keys(workspace.roles));
      if (why === null) return refusal(409, 'Look up somebody of this workspace first, and say why.');
      const person = people.confirmed(email);
      if (!person) return refusal(404, 'Nobody with an account has confirmed this address.');
      if (isBlocked(workspace, person.email))
        return refusal(409, 'The admins of this workspace don’t let this address in.');
      const { rel } = folder;
      // Nobody who is let in loses a right that they have.
      if (role === 'VIEWER' && sharedRole(workspace, rel, person.id) === 'EDITOR')
        return refusal(409, `${person.displayName} may write there already.`);
      // Written before the share is given, so that a grant that fails halfway still has its entry.
      // The folder is put behind the reason, as in “Asked by phone (harbour/Plans)”.
      audit.add({
        by: call.person.id,
        about: person.id,
        did: 'folder-member',
        why: `${why} (${workspace.slug}/${rel})`,
      });
      givePerson(workspace, person, { rel, role, by: call.person.id });
      // The last part of the path: “Plans/May” gives “May”. Splitting a string yields at least one
      // part, hence the exclamation mark.
      const name = rel.split('/').at(-1)!;
      // The slash is encoded as well, so slug and path stay one value: “harbour/Plans” becomes
      // “harbour%2FPlans”.
      const deepLink = `/app/?folder=${encodeURIComponent(`${workspace.slug}/${rel}`)}`;
      notices.tell(person.id, {
        type: 'access_granted',
        workspaceId: workspace.id,
        resourceId: id,
        deepLink,
        data: { actor: call.person.displayName, workspace: workspace.name, page: name },
      });
      outbox.send(person.email!, `${call.person.displayName} has let you into “${name}”.`, deepLink);
      return { success: true };
    }),
  };
}

function noWorkspace(): Response {
  return refusal(404, 'There is no such workspace.');
}
