// The routes by which sealed pages travel. The service checks who may send what to whom; what is in a package it can't
// tell.
import { join } from 'node:path';
import type { DeviceSeals, SealedEnvelope } from '#shared/crypto/envelope.ts';
import type { ShareRole } from '#shared/crypto/share/manifest.ts';
import {
  DEVICE,
  deviceProofBytes,
  type FoundPerson,
  type InboxPackage,
  type KeysNeeded,
  type ShareDevice,
  type ShareMember,
  type ShareView,
} from '#shared/crypto/share/service-routes.ts';
import { verifySignature } from '#shared/crypto/signatures.ts';
import { isAddress, mailRefusal } from '../accounts/addresses.ts';
import type { Person } from '../accounts/people.ts';
import { type Area, type PersonsCall, type Route, signedIn, type World } from '../serving/area.ts';
import { SEALED_MAX } from '../serving/body-limits.ts';
import { refusal } from '../serving/refusal.ts';
import { plainCopyRoutes } from './plain-copies.ts';
import { type KeptDevice, type KeptPackage, type KeptShare, SealedShares } from './sealed-shares.ts';

/**
 * Holds for the people of a new share and for the addresses of a lookup. Whatever is beyond it is
 * dropped without an error.
 */
const PEOPLE_MAX = 20;
/** Of each text in it. */
const SEAL_MAX = 1024;
/** As their programs name themselves; phones only tell of what was sent back. */
const COMPUTERS: ReadonlySet<string> = new Set(['darwin', 'win32', 'linux']);

/**
 * The routes share one `shares`, which holds devices, shares and packages. A handler that changes
 * one of these objects in place has to call shares.keep() afterwards, or the change stays in
 * memory. Most checks sit in the wrappers: asDevice builds on signedIn, and waiting and own build
 * on asDevice, so the handlers inside them start with a known person and device.
 */
export function privateShareArea({ options, people, notices, outbox }: World): Area {
  const shares = new SealedShares(join(options.folder, 'private-share'));

  // Only the id and the two public halves go out to others; the name and platform of a device stay
  // here.
  const devicesOf = (userId: string): ShareDevice[] =>
    shares.devices
      .filter((device) => device.userId === userId)
      .map(({ id, boxKey, signKey }) => ({ id, boxKey, signKey }));

  /** Whoever has signed up with an invited address is a member. */
  const membersOf = ({ people: invited }: KeptShare) =>
    invited.flatMap(({ email, role }) => {
      // Looked up at every call and not stored with the share. Somebody invited today who signs up
      // next week becomes a member without any change to the share, and until then is left out.
      const person = people.confirmed(email);
      return person ? [{ person, email, role }] : [];
    });

  // The owner is tested first, so owners who invited their own address keep the role of owner.
  // Strangers get undefined.
  const roleIn = (share: KeptShare, person: Person): ShareRole | 'owner' | undefined =>
    share.ownerId === person.id ? 'owner' : membersOf(share).find((one) => one.person.id === person.id)?.role;

  /** A file's key for each device of the share's people. All that is kept is written anew at each change: nothing else gets there. */
  function sealsIn(value: unknown, share: KeptShare | undefined): DeviceSeals {
    // Object() turns null or a missing value into an empty object, so a body without keys yields
    // no seals instead of throwing.
    const given = Object(value) as DeviceSeals;
    const meant = share ? [share.ownerId, ...membersOf(share).map(({ person }) => person.id)] : [];
    return Object.fromEntries(
      shares.devices.flatMap(({ id, userId }) => {
        // Walks over the known devices and not over the names that were sent, so ids that nobody
        // registered fall out. A faulty seal drops its device alone, and the sender finds that
        // device again under needs-keys.
        if (!meant.includes(userId) || !Object.hasOwn(given, id)) return [];
        // Just these four fields are copied on; anything else in the object ends here.
        const { v, epk, nonce, ct } = Object(given[id]) as SealedEnvelope;
        const isShort = [epk, nonce, ct].every((text) => typeof text === 'string' && text.length <= SEAL_MAX);
        return v === 1 && isShort ? [[id, { v, epk, nonce, ct }]] : [];
      }),
    );
  }

  const memberView = ({ id, displayName }: Person): ShareMember => ({
    userId: id,
    displayName,
    devices: devicesOf(id),
  });

  function viewOf(share: KeptShare): ShareView {
    // When the owner's account can't be found, the share is still shown, with the bare id and no
    // devices.
    const owner = people.find('id', share.ownerId);
    return {
      id: share.id,
      owner: owner ? memberView(owner) : { userId: share.ownerId, devices: [] },
      members: membersOf(share).map(({ person, email, role }) => ({
        ...memberView(person),
        invitedEmail: email,
        role,
      })),
      stopped: share.stopped,
    };
  }

  /** The person's device that a request acts as. */
  function deviceOf({ request, person }: PersonsCall): KeptDevice | undefined {
    // The header is only a claim. The device counts if it also belongs to the person who is signed
    // in; otherwise the id of somebody else's would do.
    const id = request.headers.get(DEVICE);
    return shares.devices.find((device) => device.id === id && device.userId === person.id);
  }

  const asDevice = (answer: (call: PersonsCall, device: KeptDevice) => unknown): Route =>
    signedIn((call) => {
      const device = deviceOf(call);
      return device ? answer(call, device) : refusal(403, 'Not a device of yours');
    });

  /** A share that the person belongs to; to others it isn't there. */
  const inShare = (
    answer: (call: PersonsCall, share: KeptShare, role: ShareRole | 'owner') => unknown,
  ): Route =>
    signedIn((call) => {
      // A stopped share passes here, so that its people can still see that it has stopped. Routes
      // that must not work then check `stopped` themselves.
      const share = shares.share(call.param('share'));
      const role = share && roleIn(share, call.person);
      return share && role ? answer(call, share, role) : refusal(404, 'Not Found');
    });

  /** Those who are to open a package: the owner alone when a copy comes back, else all but the device it comes from. */
  function readersOf({ shareId, kind, deviceId }: KeptPackage): KeptDevice[] {
    // Worked out at every question, so a new device or member is included at once, and a stopped
    // share has no readers at all. Say the owner has devices A and B and a member has C: an update
    // from A is for B and C, a reply from C is for A and B.
    const share = shares.share(shareId);
    if (!share || share.stopped) return [];
    const meant = new Set([
      share.ownerId,
      ...(kind === 'reply' ? [] : membersOf(share).map(({ person }) => person.id)),
    ]);
    return shares.devices.filter(({ id, userId }) => id !== deviceId && meant.has(userId));
  }

  // A package is hidden until its bytes are there, and gone once this device has acknowledged it.
  // includes(device) compares the objects themselves, which works because both come from
  // shares.devices.
  const waitsFor = (sent: KeptPackage, device: KeptDevice) =>
    sent.isComplete && !sent.acked.includes(device.id) && readersOf(sent).includes(device);

  /** What was sent back lies at a computer of its owner's: it is no news for their next one. */
  const isBack = ({ kind, acked }: KeptPackage) =>
    kind === 'reply' &&
    shares.devices.some(({ id, platform }) => acked.includes(id) && COMPUTERS.has(platform));

  /** A package that waits for the device which asks. */
  const waiting = (answer: (call: PersonsCall, sent: KeptPackage, device: KeptDevice) => unknown): Route =>
    asDevice((call, device) => {
      const sent = shares.package(call.param('package'));
      return sent && waitsFor(sent, device) ? answer(call, sent, device) : refusal(404, 'Not Found');
    });

  /** The sender's own package. */
  const own = (answer: (call: PersonsCall, sent: KeptPackage) => unknown): Route =>
    asDevice((call) => {
      const sent = shares.package(call.param('package'));
      // Also catches a package that isn't there, since undefined is no person's id. The person is
      // compared and not the device, so another computer of the sender's may add keys as well.
      if (sent?.senderId !== call.person.id) return refusal(404, 'Not Found');
      return shares.share(sent.shareId)?.stopped ? refusal(410, 'No longer shared') : answer(call, sent);
    });

  function tellOf(sent: KeptPackage, sender: Person): void {
    const share = shares.share(sent.shareId);
    const readers =
      sent.kind === 'reply' ? [share?.ownerId] : share ? membersOf(share).map(({ person }) => person.id) : [];
    // Senders are not told of their own package, not even when they are on the list of people.
    for (const reader of readers) if (reader && reader !== sender.id) tell(reader, sent, sender);
  }

  function tell(reader: string, { kind, shareId }: KeptPackage, { displayName }: Person): void {
    // The workspace and the page stay empty because the service knows neither; resourceId leads to
    // the share.
    notices.tell(reader, {
      type: kind === 'reply' ? 'private_copy_reply' : 'private_copy',
      workspaceId: '',
      resourceId: shareId,
      data: { actor: displayName, workspace: '', page: '' },
    });
  }

  /** Whoever has signed up since they were invited hears of each page that waits for them. */
  people.onConfirmed((person) => {
    // Replies are left out, as they are meant for the owner and not for somebody newly invited.
    const waiting = shares.packages.filter(({ kind, isComplete }) => kind !== 'reply' && isComplete);
    // The map keeps one package per share, the last in the list. Somebody who missed a send and
    // two updates of one share gets one notice and not three.
    for (const [shareId, sent] of new Map(waiting.map((one) => [one.shareId, one]))) {
      const share = shares.share(shareId);
      const sender = people.find('id', sent.senderId);
      const role = share && !share.stopped && roleIn(share, person);
      if (sender && role && role !== 'owner') tell(person.id, sent, sender);
    }
  });

  return {
    workspaceRoutes: ({ store }) => plainCopyRoutes(store),
    routes: {
      'POST /private-share/devices': signedIn(async ({ person, json }) => {
        const { name, platform, boxKey, signKey, proof } = await json();
        const texts = [name, platform, boxKey, signKey, proof];
        if (!texts.every((text): text is string => typeof text === 'string' && text.length <= 200)) {
          return refusal(400, 'A device has a name, a platform and two keys');
        }
        // The check above narrows the array, not the names taken from it, hence the cast.
        const [deviceName, system, box, sign, signature] = texts as [string, string, string, string, string];
        // Checked with the very key that is being registered, over bytes made from the person's id
        // and both keys. Only somebody who holds the private half can have signed them.
        if (!verifySignature(sign, deviceProofBytes(person.id, box, sign), signature)) {
          return refusal(403, 'The keys are not proven');
        }
        const { id } = shares.register({
          userId: person.id,
          name: deviceName,
          platform: system,
          boxKey: box,
          signKey: sign,
        });
        return { id };
      }),

      'POST /private-share/lookup': signedIn(async ({ json }) =>
        textsIn((await json()).emails).map((email): FoundPerson => {
          const found = people.confirmed(email);
          return {
            email,
            userId: found?.id ?? null,
            displayName: found?.displayName ?? null,
            devices: found ? devicesOf(found.id) : [],
          };
        }),
      ),

      'POST /private-share/shares': signedIn(async ({ person, json }) => {
        const { people: wanted } = await json();
        // The list is cut before its entries are checked, so faulty ones use up places too.
        // Entries without a proper address or role are dropped, and the request fails only if none
        // is left.
        const invited = (Array.isArray(wanted) ? wanted : []).slice(0, PEOPLE_MAX).flatMap((one) => {
          const { email, role } = Object(one) as Record<string, unknown>;
          return typeof email === 'string' && isAddress(email) && isRole(role)
            ? [{ email: email.toLowerCase(), role }]
            : [];
        });
        if (!invited.length) return refusal(400, 'Nobody to share with');
        const strangers = invited.filter(({ email }) => !people.confirmed(email));
        // A guest calls themselves anything, and that is what the others are told.
        const refused = mailRefusal(person, strangers.length);
        if (refused) return refused;
        for (const { email } of strangers) {
          outbox.send(
            email,
            `${person.displayName} shares a page with you privately. Sign up to get it.`,
            '/signup',
          );
        }
        // Those who were only mailed are kept with the share but are missing from this view until
        // they have signed up.
        return viewOf(shares.addShare(person.id, invited));
      }),

      'GET /private-share/shares/:share': inShare((_, share) => viewOf(share)),

      'POST /private-share/shares/:share/stop': inShare((_, share, role) => {
        if (role !== 'owner') return refusal(403, 'Only its owner can stop it');
        // This one flag is enough: readersOf then finds nobody, so waiting packages vanish from
        // the inboxes, and own answers 410 for further bytes or keys.
        share.stopped = true;
        shares.keep();
        return { success: true };
      }),

      'POST /private-share/shares/:share/packages': inShare(async (call, share, role) => {
        // inShare looks at the person alone, so the device has to be checked here.
        const device = deviceOf(call);
        const { kind, sizeBytes, cipherSha256, keys } = await call.json();
        if (!device) return refusal(403, 'Not a device of yours');
        if (share.stopped) return refusal(410, 'No longer shared');
        // The owner sends and updates, those who may comment or edit send back, and viewers send
        // nothing.
        const mayBe = role === 'owner' ? ['send', 'update'] : role === 'view' ? [] : ['reply'];
        if (typeof kind !== 'string' || !mayBe.includes(kind))
          return refusal(403, 'Your role here does not allow this');
        // The digest has to be 64 lower-case hex digits, the length of a SHA-256; capitals are
        // refused.
        if (!isSize(sizeBytes) || typeof cipherSha256 !== 'string' || !/^[\da-f]{64}$/.test(cipherSha256))
          return refusal(400, 'A package has a size and a digest');
        // This only announces the package. Its bytes follow with the PUT below, and nobody is told
        // of it before they have arrived.
        const { id: packageId } = shares.addPackage({
          shareId: share.id,
          senderId: call.person.id,
          deviceId: device.id,
          kind,
          sizeBytes,
          cipherSha256,
          keys: sealsIn(keys, share),
        });
        return { packageId };
      }),

      'PUT /private-share/packages/:package/blob': own(async ({ request, person }, sent) => {
        // Read before putBlob, because afterwards a first upload could no longer be told from a
        // repeated one.
        const isKnown = sent.isComplete;
        if (!(await shares.putBlob(sent, new Uint8Array(await request.arrayBuffer())))) {
          return refusal(400, 'These are not the bytes that were announced');
        }
        // Sent again after a lost answer, it is no news.
        if (!isKnown) tellOf(sent, person);
        return { success: true };
      }),

      'GET /private-share/inbox': asDevice((_, device) =>
        shares.packages
          .filter((sent) => waitsFor(sent, device))
          .flatMap((sent): InboxPackage[] => {
            const sender = people.find('id', sent.senderId);
            const from = shares.devices.find(({ id }) => id === sent.deviceId);
            // Without the sender or their device there are no keys to show for the package, so it
            // is left out of the inbox. One that merely lacks a seal for this device is listed,
            // with null as its envelope.
            if (!sender || !from) return [];
            const { id, boxKey, signKey } = from;
            return [
              {
                packageId: sent.id,
                shareId: sent.shareId,
                sender: { userId: sender.id, displayName: sender.displayName, device: { id, boxKey, signKey } },
                envelope: Object.hasOwn(sent.keys, device.id) ? (sent.keys[device.id] ?? null) : null,
              },
            ];
          }),
      ),

      'GET /private-share/packages/:package/blob': waiting(
        async (_, sent) =>
          new Response(await shares.readBlob(sent), {
            headers: { 'Content-Type': 'application/octet-stream' },
          }),
      ),

      'POST /private-share/packages/:package/ack': waiting((_, sent, device) => {
        // No id gets in twice: once it is here, waitsFor says no, and a second acknowledgement is
        // answered with 404.
        sent.acked.push(device.id);
        shares.keep();
        return { success: true };
      }),

      'GET /private-share/needs-keys': asDevice(({ person }) =>
        shares.packages
          .filter((sent) => sent.senderId === person.id && sent.isComplete && !isBack(sent))
          .flatMap((sent): KeysNeeded[] => {
            // If A, B and C are to read it, A has a seal and B has acknowledged it, only C is
            // reported.
            const devices = readersOf(sent)
              .filter(({ id }) => !Object.hasOwn(sent.keys, id) && !sent.acked.includes(id))
              .map(({ id, userId, boxKey, signKey }) => ({ id, userId, boxKey, signKey }));
            return devices.length ? [{ shareId: sent.shareId, packageId: sent.id, devices }] : [];
          }),
      ),

      'POST /private-share/packages/:package/keys': own(async ({ json }, sent) => {
        // Seals that are already there are not replaced. With one kept for A and new ones sent for
        // A and C, only C's is added and the answer is 1.
        const missing = Object.entries(sealsIn((await json()).keys, shares.share(sent.shareId))).filter(
          ([id]) => !Object.hasOwn(sent.keys, id),
        );
        sent.keys = { ...sent.keys, ...Object.fromEntries(missing) };
        shares.keep();
        return { added: missing.length };
      }),
    },
  };
}

function textsIn(value: unknown): string[] {
  // Filtered first and cut afterwards, so values that aren't text take no places here.
  return (Array.isArray(value) ? value : []).filter((text) => typeof text === 'string').slice(0, PEOPLE_MAX);
}

function isRole(value: unknown): value is ShareRole {
  return value === 'view' || value === 'comment' || value === 'edit';
}

function isSize(value: unknown): value is number {
  // isSafeInteger refuses the text '5' as well as fractions, so Number() changes nothing and only
  // satisfies the types. The range is from 1 to SEALED_MAX, both included.
  return Number.isSafeInteger(value) && Number(value) > 0 && Number(value) <= SEALED_MAX;
}
