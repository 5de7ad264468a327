// Firms and their clients. A link lets one person in, once; who makes it vouches with the key of a device, which the link
// names and the service can't change.
import { randomBytes } from 'node:crypto';
import type { DeviceSeals } from '#shared/crypto/envelope.ts';
import type { Connection, ConnectPreview } from '#shared/teammate/records/connections.ts';
import type { ConnectionRoutes } from '#shared/teammate/routes.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { addressOf, type Person } from '../accounts/people.ts';
import { type PersonsCall, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { sealsIn } from './asks.ts';
import { runs } from './clients.ts';
import { asOthersSee, teammateOrigin } from './people.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { type KeptConnection, newId } from './teammate-store.ts';

/**
 * Counted from the moment a link is made: one from the 1st at noon is good until the 15th at noon.
 * No timer acts on it; the date is compared whenever a link is used or shown.
 */
const LINK_DAYS = 14;
const NAME_MAX = 120;
const OPEN_MAX = 50;
const DONE = { success: true } as const;

export function connectionRoutes({
  store,
  people,
  workspaces,
  sessions,
  options,
}: TeammateWorld): RoutesFor<ConnectionRoutes> {
  const { connections } = store;
  // Gives undefined once the workspace is gone, so whoever uses the result has to allow for that,
  // as view does with its empty name.
  const firmOf = ({ workspaceId }: KeptConnection) => workspaces.find(({ id }) => id === workspaceId);

  // Shows the caller the other party: the firm sees the client, who is null until somebody
  // accepts, and the client sees whoever made the link. EXPIRED exists only in this answer, while
  // the store goes on saying PENDING. The dates are ISO strings in UTC, so comparing them as text
  // compares them as times. The token is left out, and only the two routes that make one hand it
  // over.
  const view = (kept: KeptConnection, side: Connection['side']): Connection => {
    const other = people.find('id', side === 'firm' ? kept.client : kept.by);
    return {
      id: kept.id,
      side,
      status: kept.status === 'PENDING' && kept.expiresAt < new Date().toISOString() ? 'EXPIRED' : kept.status,
      firm: { workspaceId: kept.workspaceId, name: firmOf(kept)?.name ?? '' },
      person: other && {
        userId: other.id,
        displayName: other.displayName,
        avatarUrl: null,
        devices: store.devicesOf(other.id).map(asOthersSee),
      },
      label: kept.label,
      role: kept.role,
      createdAt: kept.createdAt,
    };
  };

  /** What the client's device has sealed for their other one. */
  function pinFor({ id }: KeptConnection, query: URLSearchParams): Pick<Connection, 'pin'> {
    // Pins are stored by device id, and the id comes from the query. Object.hasOwn keeps a word
    // such as "constructor" from finding something inherited. Without a pin the empty object adds
    // no field when it is spread into the connection.
    const pins = store.sealed<DeviceSeals>(pinName(id)) ?? {};
    const deviceId = query.get('deviceId') ?? '';
    return Object.hasOwn(pins, deviceId) ? { pin: pins[deviceId]! } : {};
  }

  // Token and date are made together, so that a renewed link gets its full 14 days. The 24 random
  // bytes become 32 characters that need no escaping in a URL.
  const newLink = () => ({
    token: randomBytes(24).toString('base64url'),
    expiresAt: new Date(Date.now() + LINK_DAYS * 24 * 3600_000).toISOString(),
  });

  /** One that the caller may end; only the firm may do more. */
  function own({ person, param }: PersonsCall, isForFirm: boolean): KeptConnection | undefined {
    // A connection that doesn't exist and one that isn't the caller's both come out as undefined,
    // so the routes give the same 404 for either. The status isn't looked at here; a route that
    // needs a certain one checks it itself.
    const found = connections.value.find(({ id }) => id === param('connection'));
    const isTheirs = found && (runs(firmOf(found), person) || (!isForFirm && found.client === person.id));
    return isTheirs ? found : undefined;
  }

  /** What the caller's link leads to; a refusal where it is good for nothing any more. */
  function linked({
    param,
  }: PersonsCall): { kept: KeptConnection; preview: ConnectPreview['inviter'] } | Response {
    // Accepted and revoked connections hold null as their token, and the null check keeps them out
    // of the search.
    const kept = connections.value.find(({ token }) => token !== null && token === param('token'));
    if (!kept) return refusal(404, 'This invitation is gone', 'NoSuchInvite');
    const inviter = people.find('id', kept.by);
    // The link is only as good as the device that vouches for it. Once the inviter's device can't
    // be found there is no public key to show, and the answer is 410 even before the date has
    // passed.
    const device = store.deviceOf(kept.by, kept.deviceId);
    // Who has made it may speak for the firm no more.
    const isGood = kept.expiresAt >= new Date().toISOString() && inviter && runs(firmOf(kept), inviter);
    if (!isGood || !device) return refusal(410, 'This invitation has expired', 'InviteExpired');
    const { id: deviceId, publicKey } = device;
    const { id: userId, displayName } = inviter;
    return { kept, preview: { userId, displayName, avatarUrl: null, deviceId, publicKey } };
  }

  // Gives the record and not just a yes, since the accepting route answers with it.
  const isConnected = (workspaceId: string, person: Person) =>
    connections.value.find(
      (one) => one.workspaceId === workspaceId && one.client === person.id && one.status === 'ACTIVE',
    );

  function previewFor(
    person: Person,
    kept: KeptConnection,
    inviter: ConnectPreview['inviter'],
  ): ConnectPreview {
    // Both callers come here with what linked let through, and that has looked up the same firm
    // already.
    const firm = firmOf(kept)!;
    // The invited email was stored in lower case, so the person's is lowered too. An invitation
    // without one suits everybody; with one, a person who has no email counts as somebody else.
    return {
      inviter,
      firm: { name: firm.name },
      role: kept.role,
      alreadyTeammates: Boolean(firm.roles[person.id]),
      forOtherEmail: kept.email !== null && kept.email !== person.email?.toLowerCase(),
      needsVerifiedEmail: addressOf(person) === null,
      alreadyConnected: Boolean(isConnected(firm.id, person)),
    };
  }

  return {
    'GET /teammate/connections': signedIn(({ person, query }) => ({
      connections: connections.value
        .filter(({ status }) => status !== 'REVOKED')
        .flatMap((kept) => {
          // Being the client is checked first, so a person who also runs the firm gets the
          // connection once, from the client's side. Only that side gets a pin.
          if (kept.client === person.id) return [{ ...view(kept, 'client'), ...pinFor(kept, query) }];
          return runs(firmOf(kept), person) ? [view(kept, 'firm')] : [];
        }),
    })),

    'POST /teammate/connections': signedIn(async ({ person, json }) => {
      const { workspaceId, label, role, email, deviceId } = await json();
      const firm = workspaces.find(({ id }) => id === workspaceId);
      // An unknown workspace, one of another kind and one that the caller doesn't run all get the
      // same answer.
      if (firm?.kind !== 'STANDARD' || !runs(firm, person)) return refusal(404, 'No such workspace');
      const device = store.deviceOf(person.id, deviceId);
      if (!device) return refusal(403, 'Not a device of yours', 'DeviceUnknown');
      const name = textOf(label);
      if (!name) return refusal(400, 'A client has a name');
      // Goes by the stored status, so an invitation past its date still takes one of the 50 places
      // until it is revoked.
      const open = connections.value.filter((one) => one.workspaceId === firm.id && one.status === 'PENDING');
      if (open.length >= OPEN_MAX) return refusal(409, 'Too many invitations are open', 'TooManyInvites');
      const kept: KeptConnection = {
        id: newId(),
        workspaceId: firm.id,
        by: person.id,
        deviceId: device.id,
        client: null,
        status: 'PENDING',
        label: name,
        role: textOf(role) || null,
        email: textOf(email).toLowerCase() || null,
        createdAt: new Date().toISOString(),
        ...newLink(),
      };
      connections.value.push(kept);
      connections.keep();
      return { connection: view(kept, 'firm'), token: kept.token! };
    }),

    'POST /teammate/connections/:connection/link': signedIn(async (call) => {
      const kept = own(call, true);
      const device = store.deviceOf(call.person.id, (await call.json()).deviceId);
      // The stored status stays PENDING after the date has passed, which is what lets an expired
      // invitation be revived here. Accepted and revoked ones get the 404.
      if (kept?.status !== 'PENDING') return refusal(404, 'No such invitation');
      if (!device) return refusal(403, 'Not a device of yours', 'DeviceUnknown');
      // The old token is overwritten and leads nowhere from now on. Whoever renews the link
      // becomes the one who vouches, with their own device, even if another person made the first.
      Object.assign(kept, newLink(), { by: call.person.id, deviceId: device.id });
      connections.keep();
      return { token: kept.token! };
    }),

    'DELETE /teammate/connections/:connection': signedIn((call) => {
      const kept = own(call, false);
      if (!kept) return refusal(404, 'No such connection');
      // The record stays and the listing skips it. Clearing the token ends a link that is still
      // open.
      Object.assign(kept, { status: 'REVOKED', token: null });
      connections.keep();
      return DONE;
    }),

    'GET /teammate/connections/connect/:token': signedIn((call) => {
      const found = linked(call);
      return found instanceof Response ? found : previewFor(call.person, found.kept, found.preview);
    }),

    'POST /teammate/connections/connect/:token': signedIn(async (call) => {
      const found = linked(call);
      if (found instanceof Response) return found;
      const { person } = call;
      const { kept } = found;
      // Uses the same preview as the GET route, so that what the screen warned of and what is
      // refused here can't drift apart.
      const seen = previewFor(person, kept, found.preview);
      if (person.isGuest || seen.needsVerifiedEmail) {
        return refusal(403, 'Confirm your address first', 'EmailNotVerified');
      }
      if (seen.forOtherEmail) return refusal(403, 'It was sent to another address', 'OtherEmail');
      if (seen.alreadyTeammates) return refusal(409, 'You work there already', 'AlreadyTeammates');
      const former = isConnected(kept.workspaceId, person);
      // An existing connection is answered as it stands, and the new invitation isn't used up.
      if (former) return { connection: view(former, 'client') };
      // Nothing is awaited between finding the token and clearing it, so two requests with the
      // same link can't both be accepted. Keep the reading of the body below this.
      Object.assign(kept, { status: 'ACTIVE', client: person.id, token: null });
      connections.keep();
      const pin = sealsIn((await call.json()).pin);
      if (Object.keys(pin).length > 0) store.putSealed(pinName(kept.id), pin);
      return { connection: view(kept, 'client') };
    }),

    'POST /teammate/web-code': signedIn(async ({ request, json }) => {
      if (!options.teammateApart) return refusal(404, 'The teammate has no place of its own here');
      const { askId, state } = await json();
      // Spreading false adds nothing, so values that aren't strings simply drop out. An askId of
      // "a1" and a state of "x" give /tiravel?ask=a1&s=x, which is then encoded whole as the value
      // of next.
      const query = new URLSearchParams({
        ...(typeof askId === 'string' && { ask: askId }),
        ...(typeof state === 'string' && { s: state }),
      });
      const next = query.size ? `/tiravel?${query}` : '/tiravel';
      const code = sessions.handoffFor(sessions.sessionOf(request.headers)!);
      return { url: `${teammateOrigin(request)}/continue?${new URLSearchParams({ h: code, next })}` };
    }),
  };
}

/**
 * The accepting route writes under this name and pinFor reads by it, so both have to use this
 * function.
 */
const pinName = (connectionId: string) => `connection-pin ${connectionId}`;

/**
 * Anything but a string becomes empty, which refuses a label and turns a role or an email into
 * null. Trimming comes before cutting, so blanks at the front don't use up the 120.
 */
function textOf(value: unknown): string {
  return typeof value === 'string' ? cutWhole(value.trim(), NAME_MAX) : '';
}
