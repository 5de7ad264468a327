// Files that somebody sends without having been asked. A gift is kept as an ask of whoever gets it, decided from the start:
// its file then travels as any other does.
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { SendingRoom } from '#shared/teammate/records/own-sends.ts';
import type { GiftRoutes } from '#shared/teammate/routes.ts';
import { type PersonsCall, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { connectionBetween } from './clients.ts';
import { giftsTakenAnHour } from './sample-people.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { type KeptAsk, type KeptConnection, newId } from './teammate-store.ts';
import { askViews } from './views.ts';

const HOUR_MS = 3600_000;
const DAY_MS = 24 * HOUR_MS;
/**
 * How long a gift stays open, from being made until it expires: 7 × 24 hours.
 */
const LIFE_MS = 7 * DAY_MS;

/**
 * One entry for each receiver, not for each file: a file to three people adds three. `at` is in
 * milliseconds, as Date.now() gives it.
 */
interface Sent {
  from: string;
  to: string;
  at: number;
}

export function giftRoutes(world: TeammateWorld): RoutesFor<GiftRoutes> {
  const { store, workspaces, people, tellTeammate } = world;
  const { asks } = store;
  const { receivedView } = askViews(world);
  /** Of the last day. One that was taken back counts, too. */
  const sent = store.list<Sent[]>('gifts', []);

  /** Who would get it, and by which connection if not as a teammate; a refusal where that is nobody. */
  function receivers(
    { person }: PersonsCall,
    workspaceId: unknown,
    to: unknown,
  ): { to: string[]; missed: string[]; connection?: KeptConnection | undefined } | Response {
    const workspace = workspaces.find(({ id }) => id === workspaceId);
    // Object() turns null or undefined into an empty object, so a missing `to` ends in a refusal
    // below and not in a thrown error.
    const { userId, team } = Object(to) as { userId?: unknown; team?: unknown };
    const connection = workspace && connectionBetween(store, workspace, person, userId);
    // Somebody without a role in the workspace gets no members to choose from, so only a
    // connection can still lead to a receiver.
    const members = workspace?.roles[person.id] ? Object.keys(workspace.roles) : [];
    const others = members.filter((id) => id !== person.id && people.find('id', id));
    // A connection goes first and means exactly one person. Otherwise the whole team is meant only
    // if `team` is this very workspace, and a `userId` has to be among the others.
    const wanted = connection
      ? [String(userId)]
      : team === workspaceId
        ? others
        : others.filter((id) => id === userId);
    // Each refusal needs the list to be empty at its step. Of three teammates, one who refuses and
    // one without a device leave one reached and two missed, and the file still goes.
    if (!wanted.length) return refusal(404, 'Nobody here to send to', 'NOT_A_TEAMMATE');
    const taking = wanted.filter((id) => !refusesFrom(id, person.id));
    if (!taking.length) return refusal(403, 'They take no files that they haven’t asked for', 'NOT_ACCEPTING');
    const reached = taking.filter((id) => store.devicesOf(id).length > 0);
    if (!reached.length) return refusal(409, 'They have no device yet', 'NO_DEVICES');
    const missed = wanted.filter((id) => !reached.includes(id));
    // The names are for whoever sends and don't tell why somebody was missed. For a connection
    // this list is empty, as its only receiver was reached.
    return { to: reached, missed: missed.map((id) => people.find('id', id)!.displayName), connection };
  }

  // Somebody can block a sender altogether or only their gifts; either is enough.
  function refusesFrom(userId: string, senderId: string): boolean {
    const { gifts = [] } = store.blocks.value[userId] ?? {};
    return store.hasBlocked(userId, senderId) || gifts.some((one) => one.userId === senderId);
  }

  /** How many more files this person may send to each of these. */
  function roomFor(from: string, to: readonly string[]): SendingRoom {
    const now = Date.now();
    const mine = sent.value.filter((one) => one.from === from);
    // The window slides with the clock. With 200 allowed and one sent within the hour, 199 are
    // left, and the next place comes free an hour after that one.
    const left = (list: readonly Sent[], most: number, within: number): Room => {
      const recent = list.filter(({ at }) => at > now - within);
      // The first entry is the oldest because new ones are added at the end. The floor of zero
      // matters where more were sent than a person now takes.
      return { files: Math.max(0, most - recent.length), again: recent.length ? recent[0]!.at + within : null };
    };
    const { giftFilesPerHour, giftFilesPerDay, giftFilesToOnePerHour, giftFilesToOnePerDay } = TEAMMATE_LIMITS;
    const hour = left(mine, giftFilesPerHour, HOUR_MS);
    const day = left(mine, giftFilesPerDay, DAY_MS);
    const each = to.map((userId) => {
      const theirs = mine.filter((one) => one.to === userId);
      // A receiver's own number for the hour goes before the general one; the day has no such
      // exception.
      const perHour = giftsTakenAnHour(userId) ?? giftFilesToOnePerHour;
      return {
        userId,
        hour: left(theirs, perHour, HOUR_MS),
        day: left(theirs, giftFilesToOnePerDay, DAY_MS),
      };
    });
    // A file to several people counts for each of them.
    const shared = [hour, day].map((room) => ({
      ...room,
      files: Math.floor(room.files / Math.max(1, to.length)),
    }));
    // With 10 left in the sender's hour and three receivers, the shared room is floor(10 / 3) = 3
    // files. Both shared rooms are in the list even without receivers, so the reduce below has
    // something to start from.
    const rooms = [...shared, ...each.flatMap((one) => [one.hour, one.day])];
    // On a tie the earlier room stays, the sender's own before those of single receivers, and
    // `resetsAt` follows from it.
    const tightest = rooms.reduce((least, room) => (room.files < least.files ? room : least));
    // `files` is how many can go to all of these people together, while `hour` and `day` are the
    // sender's own counts, not divided.
    return {
      files: tightest.files,
      hour: hour.files,
      day: day.files,
      people: each.map((one) => ({ userId: one.userId, hour: one.hour.files, day: one.day.files })),
      limits: {
        perPersonHour: Math.min(giftFilesToOnePerHour, ...to.flatMap((id) => giftsTakenAnHour(id) ?? [])),
        perPersonDay: giftFilesToOnePerDay,
        hour: giftFilesPerHour,
        day: giftFilesPerDay,
        batch: TEAMMATE_LIMITS.giftBatchMaxFiles,
      },
      resetsAt: tightest.again === null ? null : new Date(tightest.again).toISOString(),
    };
  }

  return {
    'GET /teammate/gifts/room': signedIn((call) => {
      const { query, person } = call;
      const workspaceId = query.get('workspaceId');
      const userId = query.get('toUserId');
      // Without a person in the query, the room is that for the whole team.
      const found = receivers(call, workspaceId, userId ? { userId } : { team: workspaceId });
      return found instanceof Response ? found : { allowance: roomFor(person.id, found.to) };
    }),

    'POST /teammate/gifts': signedIn(async (call) => {
      const { person } = call;
      const { workspaceId, to, deviceId, clientRequestId, batchId } = await call.json();
      // From here on nothing is awaited, so two equal requests can't both find that no gift is
      // there yet and make it twice.
      const device = store.deviceOf(person.id, deviceId);
      if (!device) return refusal(403, 'Not a device of yours', 'DeviceUnknown');
      if (!isId(clientRequestId)) return refusal(400, 'A gift has a number of its own');
      // The roles are turned round: `from` is whoever gets the file, and the only target belongs
      // to the sender, whose view this gives.
      const asIs = (ask: KeptAsk) => receivedView(ask, ask.targets[0]!, device.id);
      // The number counts only together with its sender; the same one from somebody else is
      // another gift.
      const earlier = asks.value.filter(
        ({ gift, targets }) => gift?.request === clientRequestId && targets[0]!.ownerId === person.id,
      );
      // Made again, it goes to those who didn't get it, and to nobody twice.
      const there = earlier.filter(({ status }) => status !== 'CANCELLED' && status !== 'EXPIRED');
      const found = receivers(call, workspaceId, to);
      // A repeat still gets the gifts it made before, even if by now nobody could be sent to, as
      // when the receiver has since blocked the sender.
      if (found instanceof Response) return there.length > 0 ? { asks: there.map(asIs) } : found;
      const { missed, connection } = found;
      // If Ben's gift is done and Dana's was cancelled, only Dana is left here.
      const receiving = found.to.filter((userId) => !there.some(({ from }) => from === userId));
      // A repeat with nobody new costs no room and can't be refused for it. Otherwise it is all or
      // none: one receiver without room holds up the file for everybody.
      if (receiving.length > 0 && roomFor(person.id, receiving).files < 1)
        return refusal(409, 'That is all for now: try again later', 'RATE_LIMITED');
      const now = Date.now();
      // The ask is born with its target approved and the sender's device chosen, so no decision is
      // waited for.
      const made = receiving.map(
        (from): KeptAsk => ({
          id: newId(),
          gift: { request: clientRequestId, ...(isId(batchId) && { batch: batchId }) },
          workspaceId: String(workspaceId),
          ...(connection && { connectionId: connection.id }),
          scope: 'person',
          text: '',
          reason: null,
          from,
          deviceId: null,
          clientRequestId: null,
          status: 'OPEN',
          createdAt: new Date(now).toISOString(),
          expiresAt: new Date(now + LIFE_MS).toISOString(),
          targets: [
            {
              id: newId(),
              ownerId: person.id,
              status: 'APPROVED',
              delivered: true,
              searchedAt: null,
              decidedAt: new Date(now).toISOString(),
              chosenAgentDeviceId: device.id,
              offers: [],
              deliveries: [],
            },
          ],
        }),
      );
      asks.value.push(...made);
      asks.keep();
      const recent = sent.value.filter(({ at }) => at > now - DAY_MS);
      const more = receiving.map((one) => ({ from: person.id, to: one, at: now }));
      // Entries older than a day go only when a gift is posted, so roomFor checks the times
      // itself. Kept ones stay ahead of new ones, which holds the order it relies on.
      sent.value.splice(0, sent.value.length, ...recent, ...more);
      sent.keep();
      // Told only after the asks are kept, and only to those with a new one; a repeat doesn't
      // announce the earlier gifts again.
      for (const { id: askId, from, targets, workspaceId } of made)
        tellTeammate(from, 'update', { askId, workspaceId, targetId: targets[0]!.id, status: 'waiting' });
      return { asks: [...there, ...made].map(asIs), missed };
    }),
  };
}

interface Room {
  files: number;
  /** When the first of those that count doesn't count any more. */
  again: number | null;
}
