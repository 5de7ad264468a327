// Taking bookings. Those who write in a workspace set them up and see who comes; whoever has a booking card before them
// sees the free times and takes one, without signing in.
import { parentOf } from '#shared/files/drive-path.ts';
import type { BookingDataset, BookingRoutes, BookingState, BookingWish } from '#shared/service/booking.ts';
import { clockTime } from '#shared/service/booking-hours.ts';
import { SERVICE_APP_HOST } from '#shared/shell/local-hosts.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { mailRefusal } from '../accounts/addresses.ts';
import { decides } from '../datasets/dataset-book.ts';
import {
  type Area,
  type Call,
  everybody,
  type MembersCall,
  members,
  type Routes,
  type RoutesFor,
  type World,
} from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { readsAnswers } from '../sharing/seen-answers.ts';
import { folderOfId } from '../workspaces/folder-ids.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { patchProfile, runTool } from './booking-changes.ts';
import { writeBookingView } from './booking-view.ts';
import { type Booking, bookingsOf, followedBookings, seenBookings, stateOf } from './bookings.ts';
import { cardOf, isBooked, takeTime } from './free-times.ts';

const LONGEST_NAME = 60;
const NOT_YOURS = 'This booking is for other people to change';
/** Nobody needs an account to book, and the business gets a mail and a text message each time. */
const MOST_BOOKED = 20;
const PER_MS = 10 * 60_000;

export function bookingArea({ rooms, outbox, sessions }: World): Area {
  /** When each booking was taken or changed lately. */
  const booked = new WeakMap<Booking, number[]>();
  const own = <Answer>(answer: (booking: Booking, call: MembersCall) => Answer) =>
    members('EDITOR', (call): Answer | Response => {
      const booking = seenBookings(call.workspace).find(({ isOwn }) => isOwn);
      return booking ? answer(booking, call) : refusal(404, 'Nothing can be booked here yet');
    });
  const ofDataset = <Answer>(answer: (booking: Booking, call: MembersCall) => Answer) =>
    members('EDITOR', (call): Answer | Response => {
      const booking = seenBookings(call.workspace).find(({ id }) => id === call.param('dataset'));
      return booking ? answer(booking, call) : refusal(404, 'There is no such booking');
    });
  /** The workspace's own booking begins with its first change. */
  const changeOwn = (change: Change) =>
    members('EDITOR', async (call) => {
      const told = await call.json();
      const bookings = bookingsOf(call.workspace);
      return changed(call, bookings.own ?? bookings.addOwn(call.workspace.name), change, told);
    });
  const changeDataset = (change: Change) =>
    ofDataset(async (booking, call) => changed(call, booking, change, await call.json()));

  return {
    routes: {
      'GET /workspaces/:workspace/booking/profile': own((booking, { request, workspace }) => ({
        profile: stateOf(booking).profile,
        shareUrl: `${new URL(request.url).origin}/book/${workspace.slug}`,
      })),
      'GET /workspaces/:workspace/booking/services': own(({ services }) => services),
      'GET /workspaces/:workspace/booking/bookings': own(({ taken }) => taken),
      'GET /workspaces/:workspace/booking/onboarding/state': own(stateOf),
      // It knows no places: a number that it made up would stand on the page of a real business.
      'POST /workspaces/:workspace/booking/onboarding/lookup': members('EDITOR', () => ({ profile: null })),
      'POST /workspaces/:workspace/booking/tools': changeOwn(tool),
      'PATCH /workspaces/:workspace/booking/profile': changeOwn(patchProfile),

      'GET /workspaces/:workspace/booking-datasets': members('EDITOR', ({ workspace }) => ({
        datasets: seenBookings(workspace).map(datasetOf),
      })),
      'POST /workspaces/:workspace/booking-datasets': members('EDITOR', async ({ workspace, json }) => {
        const wish = await json();
        const name = nameIn(wish);
        if (!name) return refusal(400, 'It needs a name of at most 60 characters');
        return { dataset: datasetOf(bookingsOf(workspace).addDataset(name, folderFor(workspace, wish))) };
      }),
      'PATCH /workspaces/:workspace/booking-datasets/:dataset': ofDataset(
        async (booking, { workspace, person, json }) => {
          if (!decides(person.id, workspace, booking.id)) return refusal(403, NOT_YOURS);
          const name = nameIn(await json());
          if (!name) return refusal(400, 'It needs a name of at most 60 characters');
          booking.name = name;
          bookingsOf(workspace).keep();
          return { dataset: datasetOf(booking) };
        },
      ),
      'GET /workspaces/:workspace/booking-datasets/:dataset/state': ofDataset(stateOf),
      'POST /workspaces/:workspace/booking-datasets/:dataset/tools': changeDataset(tool),
      'PATCH /workspaces/:workspace/booking-datasets/:dataset/profile': changeDataset(patchProfile),
      'POST /workspaces/:workspace/booking-datasets/:dataset/ensure-view': ofDataset(
        async (booking, { workspace, json }) => ({
          pageId: await writeBookingView(workspace, booking, rooms, await json()),
        }),
      ),

      'GET /booking-cards/:card': everybody((call) => {
        const found = carded(call);
        if (!found) return refusal(404, 'Nothing can be booked here');
        const roleProbe = probeOn(call.request, found.booking);
        return { ...cardOf(found.booking, new Date()), ...(roleProbe && { roleProbe }) };
      }),
      /** Asked from within a published page, which itself knows nobody. */
      'GET /datasets/:dataset/role': everybody(({ person, request, workspaces, param }) => {
        const visitor = person ?? sessions.whoLooks(request.headers);
        const publicId = param('dataset');
        const workspace = workspaces.find((one) => bookingsOf(one).withPublicId(publicId));
        const booking = workspace && bookingsOf(workspace).withPublicId(publicId);
        const role = (visitor && workspace?.roles[visitor.id]) || null;
        if (!visitor || !booking || !role || role === 'VIEWER') return { role, viewUrl: null };
        if (!readsAnswers(visitor.id, workspace, booking)) return { role, viewUrl: null };
        return { role, viewUrl: `/app/${workspace.slug}/?view=data&booking=${encodeURIComponent(publicId)}` };
      }),
      'POST /booking-cards/:card/bookings': everybody(async (call) => {
        const found = carded(call);
        if (!found) return refusal(404, 'Nothing can be booked here');
        const wish = wishIn(await call.json());
        if (!wish) return refusal(400, 'Your name is missing');
        const { booking, workspace } = found;
        if (isBooked(booking, wish)) {
          bookingsOf(workspace).keep();
          return { booked: true };
        }
        const now = new Date();
        const lately = (booked.get(booking) ?? []).filter((at) => at > now.getTime() - PER_MS);
        if (lately.length >= MOST_BOOKED)
          return refusal(429, 'Many are booking just now. Try again in ten minutes.');
        const former = booking.taken.find(({ id }) => id && id === wish.id);
        if (!takeTime(booking, wish, now)) return refusal(409, 'This time has just been taken');
        booked.set(booking, [...lately, now.getTime()]);
        bookingsOf(workspace).keep();
        const instead = former ? `, and no longer on ${former.date} at ${clockTime(former.start)}` : '';
        // A workspace may have a calendar for each of its boats.
        const what = `“${oneLine(wish.service)}” in “${oneLine(booking.name)}”`;
        const told = `${wish.name} has booked ${what} on ${wish.date} at ${wish.time}${instead}.`;
        const { notifyEmail, notifyPhone } = booking.profile;
        for (const to of [notifyEmail, notifyPhone]) if (to) outbox.send(to, told);
        return { booked: true };
      }),
    } satisfies RoutesFor<BookingRoutes> & Routes,
    belongings: (workspace) => [followedBookings(workspace)],
  };
}

/** In the app, whoever manages a booking has other ways to it. */
function probeOn({ url }: Request, { publicId }: Booking): string | null {
  const { hostname, port } = new URL(url);
  if (!hostname.endsWith('.sites.localhost')) return null;
  return `http://${SERVICE_APP_HOST}:${port}/auth-probe.html?ds=${encodeURIComponent(publicId)}`;
}

/** A change that makes no sense is refused, and leaves the booking as it was. */
type Change = (booking: Booking, told: Record<string, unknown>) => boolean;

const tool: Change = (booking, told) => runTool(booking, String(told.name), Object(told.arguments));

function changed(
  { workspace, person }: MembersCall,
  booking: Booking,
  change: Change,
  told: Record<string, unknown>,
): BookingState | Response {
  if (!decides(person.id, workspace, booking.id)) return refusal(403, NOT_YOURS);
  // Anybody can book there, and say in the service's name what they like.
  const refused = told.notifyEmail || told.notifyPhone ? mailRefusal(person) : null;
  if (refused) return refused;
  if (!change(booking, told)) return refusal(400, 'This can’t be set so');
  bookingsOf(workspace).keep();
  return stateOf(booking);
}

export function datasetOf({ id, publicId, name, profile }: Booking): BookingDataset {
  return { id, publicId, name, bookingConfig: { metadata: profile.metadata } };
}

function nameIn({ name }: Record<string, unknown>): string | null {
  const wanted = typeof name === 'string' ? name.trim() : '';
  return wanted && [...wanted].length <= LONGEST_NAME ? wanted : null;
}

/** Below the workspace. */
function folderFor(workspace: Workspace, { folderId, createdFromFilePath }: Record<string, unknown>): string {
  const known = folderOfId([workspace], String(folderId));
  if (known) return known.rel;
  const paths = [String(folderId), parentOf(String(createdFromFilePath))];
  const path = paths.find((one) => one.startsWith(`${workspace.slug}/`));
  return path ? workspace.store.relOf(path) : '';
}

/** A card names a booking by its public id, or a workspace by its id or address. */
function carded({ workspaces, param }: Call): { workspace: Workspace; booking: Booking } | null {
  const named = param('card');
  for (const workspace of workspaces) {
    const isOwn = named === workspace.id || named === workspace.slug;
    const bookings = bookingsOf(workspace);
    const booking = isOwn ? bookings.own : bookings.withPublicId(named);
    if (booking) return { workspace, booking };
  }
  return null;
}

function wishIn(told: Record<string, unknown>): BookingWish | null {
  const [service, date, time, name] = ['service', 'date', 'time', 'name'].map((field) =>
    typeof told[field] === 'string' ? (told[field] as string).trim() : '',
  );
  if (!name || [...name].length > LONGEST_NAME) return null;
  const { id } = told;
  const known = typeof id === 'string' && /^[\w.-]{16,80}$/.test(id) && { id };
  // It stands in the service's own mails.
  return { service: service!, date: date!, time: time!, name: oneLine(name), ...known };
}
