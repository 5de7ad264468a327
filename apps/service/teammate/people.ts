// Whom somebody may ask, in which spaces, and for which folders: the folders' names are sealed for each of them.
import { ASKABLE_SEALED_CT_B64, type SealedAskableList } from '#shared/asks/askable/askable-list.ts';
import { SERVICE_TEAMMATE_HOST } from '#shared/shell/local-hosts.ts';
import type { PersonDevice } from '#shared/teammate/records/people.ts';
import type { AccountRoutes } from '#shared/teammate/routes.ts';
import { members, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { sealsIn } from './asks.ts';
import { hasInvited } from './invites.ts';
import type { TeammateWorld } from './teammate-area.ts';
import type { KeptDevice } from './teammate-store.ts';

type Own =
  | 'GET /teammate/config'
  | 'PATCH /teammate/workspaces/:workspace'
  | 'GET /teammate/workspaces/:workspace/people'
  | 'PUT /teammate/devices/:device/askable';

/** Only the scripted phone loads it, which asks for no bytes. */
const PICTURE_MODEL = {
  name: 'lx-teammate-image-v2',
  files: [
    { path: 'pictures.model', sha256: 'a1'.repeat(32), bytes: 36_000_000 },
    { path: 'words.model', sha256: 'b2'.repeat(32), bytes: 11_400_000 },
    { path: 'words.txt', sha256: 'c3'.repeat(32), bytes: 600_000 },
  ],
};

/**
 * Membership is read from a workspace's roles, which map a person's id to their role. The sealed
 * lists pass through here unread: a device puts one per reader, and the people route gives each
 * caller only those made for them.
 */
export function peopleRoutes({
  store,
  people,
  workspaces,
  devicesOnline,
  options,
}: TeammateWorld): RoutesFor<Pick<AccountRoutes, Own>> {
  /** Teams whose members may let files go without being asked. */
  const sending = store.list<Record<string, boolean>>('teams', {});
  // Somebody without a role is undefined here and gets false.
  const isRunning = (role: string | undefined) => role === 'OWNER' || role === 'ADMIN';

  return {
    'GET /teammate/config': signedIn(({ person, request }) => ({
      enabled: true,
      phoneMedia: { enabled: true, minShell: '1.2.0' },
      models: { extra: { image2: PICTURE_MODEL } },
      ...(options.teammateApart && { webOrigin: teammateOrigin(request) }),
      workspaces: workspaces.flatMap(({ id: workspaceId, name, kind, roles }) => {
        const role = roles[person.id];
        // The empty array makes flatMap leave out workspaces in which the caller has no role.
        if (!role) return [];
        // Running a workspace isn't enough for everything below. An ADMIN of one whose kind isn't
        // STANDARD gets teammate-invite, but neither teammate-connect-client nor autoSendAllowed.
        const canChangeSettings = isRunning(role);
        return [
          {
            workspaceId,
            name,
            kind,
            memberCount: Object.keys(roles).length,
            enabled: true,
            autoSendAllowed: kind === 'STANDARD' && sending.value[workspaceId] !== false,
            canChangeSettings,
            permissions: {
              'teammate-connect-client': canChangeSettings && kind === 'STANDARD',
              'teammate-invite': canChangeSettings,
            },
          },
        ];
      }),
    })),

    'PATCH /teammate/workspaces/:workspace': members('ADMIN', async ({ workspace, json }) => {
      const { autoSendAllowed } = await json();
      // The config route treats anything but false as on, so a text such as "false" would switch
      // sending on if it were let through.
      if (typeof autoSendAllowed !== 'boolean') return refusal(400, 'On or off?');
      // A team without an entry counts as allowed, so an entry only makes a difference once
      // somebody has switched it off.
      sending.value[workspace.id] = autoSendAllowed;
      sending.keep();
      return { success: true } as const;
    }),

    'GET /teammate/workspaces/:workspace/people': members('VIEWER', ({ workspace, person: me }) => ({
      people: Object.keys(workspace.roles).flatMap((id) => {
        const person = people.find('id', id);
        // A role can name an id for which no person is found; that entry is skipped.
        if (!person) return [];
        const devices = store.devicesOf(id);
        const online = devicesOnline(id);
        // Takes at most one list per device, the one sealed for the caller. Devices that have
        // sealed none for them add nothing.
        const askableSealed = devices.flatMap(
          (device) => store.sealed<SealedAskableList>(listName(device.id, workspace.id, me.id)) ?? [],
        );
        // invitedMe and askableSealed are left out when there is nothing to tell, so readers have
        // to test for their presence, not for false or an empty list.
        return [
          {
            userId: id,
            displayName: person.displayName,
            avatarUrl: null,
            isMe: id === me.id,
            online: devices.some((device) => online.has(device.id)),
            devices: devices.map(asOthersSee),
            ...(hasInvited(store, workspace, id, me.id) && { invitedMe: true }),
            ...(askableSealed.length > 0 && { askableSealed }),
          },
        ];
      }),
    })),

    'PUT /teammate/devices/:device/askable': signedIn(async ({ person, param, json }) => {
      // Looked up among the caller's own devices, so nobody can put lists in the name of another
      // person's device.
      const device = store.deviceOf(person.id, param('device'));
      const { workspaceId, lists } = await json();
      const workspace = workspaces.find(({ id }) => id === workspaceId);
      // An unknown workspace and one in which the caller has no role get the same answer.
      if (!device || !workspace?.roles[person.id]) return refusal(404, 'No such device or workspace');
      const given = Object(lists) as Record<string, unknown>;
      // Goes through the members, not through what was sent, so each call replaces the whole set.
      // With the members ada and ben and lists for ben and zoe, ben's is stored, ada's earlier one
      // is dropped and zoe's is ignored.
      for (const reader of Object.keys(workspace.roles)) {
        // hasOwn keeps a reader's id from reaching an inherited property. Without an entry this is
        // Object(false), whose three fields are undefined, so the list is dropped below.
        const { nonce, ct, keys } = Object(Object.hasOwn(given, reader) && given[reader]) as SealedAskableList;
        const name = listName(device.id, workspace.id, reader);
        const isList =
          typeof nonce === 'string' && typeof ct === 'string' && ct.length === ASKABLE_SEALED_CT_B64;
        // A list is only kept if its ciphertext has exactly the one fixed length, so its size
        // doesn't show how many folders it names. A malformed list has the same effect as none:
        // the earlier one goes.
        if (isList) store.putSealed(name, { from: device.id, nonce, ct, keys: sealsIn(keys) });
        else store.dropSealed(name);
      }
      return { success: true } as const;
    }),
  };
}

/** Of the list that a device has sealed for one person of a workspace. */
export function listName(deviceId: string, workspaceId: string, reader: string): string {
  // Writing and reading both build the name here, for example "askable d1 w1 ben". With a changed
  // format, lists stored before would no longer be found.
  return `askable ${deviceId} ${workspaceId} ${reader}`;
}

/**
 * Picks the fields one by one, so a field added to KeptDevice stays hidden from other people until
 * it is named here.
 */
export function asOthersSee({ id, kind, platform, name, publicKey, caps }: KeptDevice): PersonDevice {
  return { id, kind, platform, name, publicKey, ...(caps && { caps }) };
}

/** This service under the name at which it shows the teammate alone. */
export function teammateOrigin({ url }: Pick<Request, 'url'>): string {
  const address = new URL(url);
  // Replaces the host name alone, so scheme and port stay those of the request; origin then leaves
  // out path and query.
  address.hostname = SERVICE_TEAMMATE_HOST;
  return address.origin;
}
