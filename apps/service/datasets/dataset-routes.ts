// What people do with their datasets: list, make, rename and delete them, and say who else may use one. Whoever works in the
// workspace decides, unless it is for some people alone: then those do who edit it. All others who were added only see theirs.
import type { DatasetMembers, DatasetRole, DatasetRoutes } from '#shared/service/datasets.ts';
import { accountOf } from '../accounts/people.ts';
import { bookingsOf } from '../booking/bookings.ts';
import { datasetsOf } from '../forms/form-datasets.ts';
import {
  type Area,
  members,
  type PersonsCall,
  type Routes,
  type RoutesFor,
  signedIn,
  type World,
} from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { keeperOf, privateFolderAt } from '../sharing/private-folders.ts';
import { worksIn } from '../sharing/seen-answers.ts';
import { isKnownTo, sharesIn } from '../sharing/stored-shares.ts';
import { folderOfId } from '../workspaces/folder-ids.ts';
import { pathOfPageId } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { decides, followedSharing, listedDatasets, type NamedDataset, namedDataset } from './dataset-book.ts';
import { isAddedThere, keepSharing, lastingId, runs, type Sharing, sharingOf } from './dataset-people.ts';

/**
 * Answers the calls about datasets and hands over what lets their sharing follow a move between
 * workspaces. Calls about one dataset go through `deciding`, which looks for it in the workspaces
 * that concern the caller and runs the handler only for those who decide. A handler gets `own`,
 * the id that forms or bookings go by themselves, while sharing is kept under the lasting id from
 * the route; for forms the two differ and must not be swapped. Changes of sharing go through
 * `changeSharing`, which reads, alters and stores the record in one go.
 */
export function datasetsArea({ people, workspaces }: World): Area {
  // Somebody whose id finds no account is left out of the answer, though their role stays in the
  // record.
  const membersOf = ({ accessScope, roles }: Sharing): DatasetMembers => ({
    accessScope,
    members: Object.entries(roles).flatMap(([id, role]) => {
      const person = people.find('id', id);
      if (!person) return [];
      const { displayName, email, avatarUrl } = accountOf(person);
      return [{ userId: id, displayName, email, avatarUrl, role }];
    }),
  });

  return {
    routes: {
      'GET /datasets': signedIn(async (call) => {
        const wanted = call.query.get('workspaceId');
        // Without a `workspaceId` every workspace that concerns the caller is asked. One that
        // doesn't concern them gives an empty list, not a refusal.
        const asked = concerning(call).filter(({ id }) => !wanted || id === wanted);
        const lists = asked.map(async (workspace) => {
          const { id: person } = call.person;
          const all = await listedDatasets(workspace);
          // Who works in the workspace gets all that `listedDatasets` gives; somebody who was only
          // added gets just the datasets whose roles hold their id.
          return all.filter(({ id }) => worksIn(workspace, person) || isAddedTo(person, workspace, id));
        });
        return (await Promise.all(lists)).flat();
      }),
      'POST /datasets': signedIn(async (call) => {
        const { name, workspaceId, createdFromPageId } = await call.json();
        const workspace = call.workspaces.find(({ id }) => id === workspaceId);
        if (!workspace || !worksIn(workspace, call.person.id))
          return refusal(403, 'You can’t make datasets here');
        if (!nameIn(name)) return refusal(400, 'A dataset has a name');
        const path = pathOfPageId(createdFromPageId);
        // The path begins with the slug of its workspace. A page of another workspace isn't taken
        // as the dataset's page, but the dataset is made all the same.
        const page = path.startsWith(`${workspace.slug}/`) ? workspace.store.relOf(path) : '';
        const own = await datasetsOf(workspace).createDataset({ name: nameIn(name), page });
        // `createDataset` gives the id within the workspace. The caller needs the lasting one,
        // since the other routes find the dataset by that.
        return { id: lastingId(workspace, own), name: nameIn(name) };
      }),
      'PATCH /datasets/:dataset': deciding(async ({ workspace, kind, own }, { json }) => {
        const name = nameIn((await json()).name);
        if (!name) return refusal(400, 'A dataset has a name');
        if (kind === 'form') await datasetsOf(workspace).renameDataset(own, name);
        else {
          // `deciding` has just found this booking in the workspace, which the `!` relies on. The
          // name is set on the held object itself, so `keep` has to follow.
          bookingsOf(workspace).dataset(own)!.name = name;
          bookingsOf(workspace).keep();
        }
        return { name };
      }),
      'DELETE /datasets/:dataset': deciding(async ({ workspace, kind, own }, { param }) => {
        if (kind === 'form') await datasetsOf(workspace).dropDatasets([own]);
        else bookingsOf(workspace).remove(own);
        // Sharing is stored apart from the dataset, under the lasting id, so it has to be dropped
        // as well.
        keepSharing(workspace, param('dataset'), null);
        return undefined;
      }),

      'GET /datasets/:dataset/members': deciding(({ workspace }, { param }) =>
        membersOf(sharingOf(workspace, param('dataset'))),
      ),
      'POST /datasets/:dataset/members': deciding(async ({ workspace }, { person: asker, param, json }) => {
        const { userId, email, role } = await json();
        if (asker.isGuest) return refusal(403, 'Make an account first.');
        const named = people.find('id', userId);
        // An id counts only where `isKnownTo` agrees; otherwise the address decides, so a call
        // with an unknown id and a confirmed address still adds somebody.
        const person = named && isKnownTo(asker, named, workspaces) ? named : people.confirmed(email);
        if (!person) return refusal(404, 'Nobody here has this address. Ask them to sign up first.');
        return changeSharing(workspace, param('dataset'), ({ roles }) => {
          roles[person.id] = roleIn(role);
        });
      }),
      'PATCH /datasets/:dataset/members/:person': deciding(async ({ workspace }, { param, json }) => {
        const { role } = await json();
        return changeSharing(workspace, param('dataset'), ({ roles }) => {
          // Only somebody who was added before gets another role. For anybody else nothing
          // changes, and the call still succeeds.
          if (Object.hasOwn(roles, param('person'))) roles[param('person')] = roleIn(role);
        });
      }),
      'DELETE /datasets/:dataset/members/:person': deciding(({ workspace }, { param }) =>
        changeSharing(workspace, param('dataset'), ({ roles }) => {
          delete roles[param('person')];
        }),
      ),
      'PATCH /datasets/:dataset/access-scope': deciding(async ({ workspace }, { person, param, json }) => {
        const { accessScope } = await json();
        return changeSharing(workspace, param('dataset'), (sharing) => {
          // Whatever isn't exactly 'WORKSPACE' counts as 'MEMBERS', so a missing or misspelt value
          // never opens a dataset.
          sharing.accessScope = accessScope === 'WORKSPACE' ? 'WORKSPACE' : 'MEMBERS';
          // Nobody shuts themselves out.
          if (accessScope !== 'WORKSPACE' && !runs(workspace, person.id)) sharing.roles[person.id] = 'EDITOR';
        });
      }),

      /** Everybody who reaches a folder, for those who share something of it. */
      'GET /workspaces/:workspace/folders/:folder/members': members('EDITOR', ({ workspace, param }) => {
        const rel = folderOfId([workspace], param('folder'))?.rel;
        const shared = sharesIn(workspace).people.filter((share) => share.rel === rel);
        const own = rel === undefined ? undefined : privateFolderAt(workspace, rel);
        // Later entries win, so a role in the workspace replaces one from a share. For a private
        // folder the workspace's people are left out: its keeper is listed as the owner, beside
        // those it is shared with.
        const roles = {
          ...Object.fromEntries(shared.map(({ person, role }) => [person, role])),
          ...(own ? { [keeperOf(workspace, own) ?? '']: 'OWNER' as const } : workspace.roles),
        };
        return Object.entries(roles).flatMap(([id, role]) => {
          const person = people.find('id', id);
          if (!person) return [];
          const { displayName, email, avatarUrl } = accountOf(person);
          return [{ userId: id, displayName, email, avatarUrl, role: role === 'ADMIN' ? 'OWNER' : role }];
        });
      }),
    } satisfies RoutesFor<DatasetRoutes> & Routes,
    belongings: (workspace) => [followedSharing(workspace)],
  };
}

/** The workspaces with datasets that the person may know of. Those of all others are never read: there are thousands. */
function concerning({ workspaces, person: { id } }: PersonsCall): Workspace[] {
  return workspaces.filter((workspace) => worksIn(workspace, id) || isAddedThere(workspace, id));
}

/**
 * `Object.hasOwn` keeps inherited names such as 'constructor' from passing for people. A dataset
 * without a sharing record has empty roles, which gives false.
 */
function isAddedTo(person: string, workspace: Workspace, dataset: string): boolean {
  return Object.hasOwn(sharingOf(workspace, dataset).roles, person);
}

/** For those who decide, where the dataset is there for them. Whoever else was added to it hears that it isn't theirs to decide. */
function deciding<Answer>(
  answer: (dataset: NamedDataset, call: PersonsCall) => Answer | Response | Promise<Answer | Response>,
) {
  return signedIn(async (call): Promise<Answer | Response> => {
    const id = call.param('dataset');
    const dataset = await namedDataset(concerning(call), id);
    // `namedDataset` finds nothing where the answers are closed to the caller, so a closed dataset
    // gives the same 404 as one that doesn't exist. The 403 goes only to people who were added and
    // so know of it.
    if (dataset && decides(call.person.id, dataset.workspace, id)) return answer(dataset, call);
    return dataset && isAddedTo(call.person.id, dataset.workspace, id)
      ? refusal(403, 'You can’t change this dataset')
      : refusal(404, 'There is no such dataset');
  });
}

/**
 * `sharingOf` may give a fresh default that isn't in the record yet, so `keepSharing` has to put
 * it there. No `await` lies between reading and storing, so no other call can slip in; `change`
 * has to stay synchronous for that.
 */
function changeSharing(workspace: Workspace, id: string, change: (sharing: Sharing) => void): object {
  const sharing = sharingOf(workspace, id);
  change(sharing);
  keepSharing(workspace, id, sharing);
  return { success: true };
}

/**
 * Anything but a string becomes an empty name, as does one of blanks alone, and the routes refuse
 * it. ' Lending list ' becomes 'Lending list'.
 */
function nameIn(name: unknown): string {
  return typeof name === 'string' ? name.trim() : '';
}

/**
 * Unknown roles fall to the lesser one.
 */
function roleIn(role: unknown): DatasetRole {
  return role === 'EDITOR' ? 'EDITOR' : 'READER';
}
