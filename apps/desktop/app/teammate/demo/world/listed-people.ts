// Whom the demo's teams have, and which devices the person has.
import type { TeammateDevice, TeammatePerson } from '#shared/teammate/records/people.ts';
import { ASKABLE_FOLDERS, BEN, COMPUTER_NAMES, HERE, MAC, ME, PC, STUDIO, studioMember, WS } from './cast.ts';
import type { World } from './world.ts';

const DAY_MS = 24 * 3600_000;

/** `roster`: a list that stands in place of the main team's. */
export function listedPeople(
  world: World,
  workspaceId: string,
  roster?: readonly TeammatePerson[],
): TeammatePerson[] {
  const { alone, invitee, askableNone, theirNotice } = world.settings;
  // The person of the demo has to stand first in the world's people; everything below relies on
  // that place.
  const [me, ...others] = world.st.people as [TeammatePerson, ...TeammatePerson[]];
  // The order of these cases matters. A roster counts for the main workspace alone, where it also
  // overrides `alone`; for any other workspace, the studio included, it yields just the person.
  // People from a roster are returned as given, without the folders and invitation added below.
  if (workspaceId === STUDIO && !roster) return [me, studioMember(world.keys)];
  if (workspaceId !== WS || (alone && !roster)) return [me];
  if (roster) return [me, ...roster];
  const listed = others.filter(({ userId }) => userId !== BEN || theirNotice !== 'unlisted');
  return [me, ...listed].map((person) => {
    const isMain = person.userId === BEN;
    // An empty list and no list differ: [] is truthy in the spread below and sets askableFolders
    // to nothing, while a person without an entry keeps the field untouched.
    const folders = isMain && askableNone ? [] : ASKABLE_FOLDERS[person.userId];
    return {
      ...person,
      ...(folders && { askableFolders: [...folders] }),
      ...(isMain && invitee && { invitedMe: true }),
    };
  });
}

export function myDevices(world: World): TeammateDevice[] {
  const { selfState, myComputersOn } = world.settings;
  const computers = selfState === 'none' ? [] : [MAC, PC];
  // Without the parameter the browser is 40 days old; "3" gives 3, and text that is no number
  // gives 0, so made today.
  const age = Number(world.param('mockDeviceAge') ?? 40) || 0;
  const device = (id: string, more: Partial<TeammateDevice>): TeammateDevice => ({
    id,
    userId: ME,
    name: COMPUTER_NAMES[id] ?? world.own.deviceName,
    kind: 'agent',
    platform: id === PC ? 'win32' : 'darwin',
    publicKey: world.keys.publicKeyOf(id),
    lastSeenAt: null,
    createdAt: new Date(world.t0 - 40 * DAY_MS).toISOString(),
    confirmedBy: [],
    online: myComputersOn,
    ...more,
  });
  const here = device(HERE, {
    kind: 'client',
    platform: 'web',
    createdAt: new Date(world.t0 - age * DAY_MS).toISOString(),
    confirmedBy: selfState === 'unconfirmed' ? [] : computers,
  });
  // The shared defaults give every device an `online` that follows myComputersOn, which speaks of
  // the computers and not of this browser.
  delete here.online;
  const all = [here, ...computers.map((id) => device(id, {}))];
  return all.filter(({ id }) => !world.removedDevices.has(id));
}
