// Fetches what waits for this phone. What is refused is gone for good; what failed on the way waits, and with it the later
// packages of its share.
import { PackageError, type PackageManifest, type ShareRole } from '#shared/crypto/share/manifest.ts';
import { type InboxPackage, SHARE_ID_RE, SHARE_ROUTES } from '#shared/crypto/share/service-routes.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import type { PhonePerson, PhoneShareClient } from './client.ts';
import { type CopyFacts, changeCopy, keepPackage, readFacts, sealTitle } from './copies.ts';

/** A copy whose key no computer has sealed for this phone yet. */
export interface WaitingCopy {
  shareId: string;
  from: string;
  /** It comes from the person's own computer. */
  isOwn: boolean;
}

export interface Received {
  waiting: WaitingCopy[];
  /** Something could not be fetched or kept. */
  hasFailed: boolean;
}

const log = createLogger('private-share');

/** Fails when the service doesn't answer. */
export async function receiveCopies(client: PhoneShareClient): Promise<Received> {
  const waiting = new Map<string, WaitingCopy>();
  const failed = new Set<string>();
  // Entries without well-formed ids are left out before anything is done with them, so they are
  // neither taken in nor acknowledged.
  for (const sent of (await readInbox(client)).filter(isPackage)) {
    const { shareId, sender } = sent;
    // An update taken in before its `send` would find no copy, be dropped and still be
    // acknowledged, and so be lost. Once one package of a share has to wait, the later ones are
    // therefore left alone.
    if (waiting.has(shareId) || failed.has(shareId)) continue;
    // Comes before the look at the envelope, because a return is only noted and needs no key.
    if (await cameBack(client, sent)) {
      await done(client, sent);
      continue;
    }
    if (!sent.envelope) {
      waiting.set(shareId, { shareId, from: sender.displayName, isOwn: sender.userId === client.me.id });
      continue;
    }
    try {
      await takeIn(client, sent);
    } catch (error) {
      // A `PackageError` is a verdict on the package itself and falls through to the
      // acknowledgement. Other errors may pass, so the package stays in the inbox for the next
      // call.
      if (!(error instanceof PackageError)) {
        log.warn('not taken in yet', shareId.slice(0, 8), error);
        failed.add(shareId);
        continue;
      }
      log.warn('refused', shareId.slice(0, 8), error.code);
    }
    await done(client, sent);
  }
  return { waiting: [...waiting.values()], hasFailed: failed.size > 0 };
}

async function done(client: PhoneShareClient, { packageId }: InboxPackage): Promise<void> {
  await client.call('POST', SHARE_ROUTES.ack(packageId), { json: {}, device: true });
}

/** What others send of the person's own page is looked at on a computer; here it is only told. */
async function cameBack(client: PhoneShareClient, { shareId, sender }: InboxPackage): Promise<boolean> {
  const { id } = client.me;
  // Holds only if somebody else sent it and the copy kept here names this person as its owner.
  if (sender.userId === id || (await readFacts(id, shareId))?.owner.userId !== id) return false;
  await changeCopy(id, shareId, (now) => ({ ...now, returnedBy: sender.displayName }));
  return true;
}

async function readInbox(client: PhoneShareClient): Promise<InboxPackage[]> {
  const read = () => client.json<InboxPackage[]>('GET', SHARE_ROUTES.inbox, { device: true });
  try {
    return await read();
  } catch (error) {
    // Only a 403 is answered by registering again. The second read isn't caught, so a service that
    // still refuses makes the whole call fail instead of looping.
    if (!(error instanceof ApiError) || error.status !== 403) throw error;
    client.forgetDevice();
    return read();
  }
}

async function takeIn(client: PhoneShareClient, sent: InboxPackage): Promise<void> {
  const { packageId, shareId, sender, envelope } = sent;
  // Checked before the download. Keys seen for the first time pass; only keys that differ from the
  // remembered ones are refused.
  if ((await client.pinCheck(sender.userId, sender.device)) === 'changed')
    throw new PackageError('wrong-sender');
  const blob = await client.call('GET', SHARE_ROUTES.blob(packageId), { device: true });
  if (!blob.ok) throw new ApiError(blob.status, `private-share ${blob.status}`);
  const cipher = new Uint8Array(await blob.arrayBuffer());
  const { manifest } = await client.openParsed(cipher, envelope, sender.device, shareId);
  const { userId, name } = manifest.sender;
  // The service's word for who sent it must agree with the manifest inside the package.
  if (userId !== sender.userId) throw new PackageError('wrong-sender');
  const from = name || sender.displayName;
  // A reply that `cameBack` didn't claim has no use here. Returning normally gets it acknowledged
  // without keeping it.
  if (manifest.kind === 'reply') return;
  // These are the fields that an update replaces. The comments in `mine`, the ids in `sent` and
  // the owner come from the record that is already there.
  const version = {
    envelope: envelope!,
    senderDevice: { boxKey: sender.device.boxKey, signKey: sender.device.signKey },
    title: await sealTitle(manifest.title, await client.keys()),
    myRole: roleOf(client.me, manifest),
    versionAt: manifest.createdAt,
    fresh: true,
  };
  await keepPackage(client.me.id, shareId, cipher, (now): CopyFacts | undefined => {
    if (manifest.kind === 'update') {
      // Only the owner of the copy can update it, and only with a strictly later time: the same
      // package delivered twice changes nothing the second time.
      const isNext = now?.owner.userId === userId && isLater(manifest.createdAt, now.versionAt);
      return now && isNext ? { ...now, ...version, returnedBy: undefined } : undefined;
    }
    // A repeated `send` must not start over, as that would empty `mine` and `sent`.
    if (now) return undefined;
    const updatedAt = new Date(client.now()).toISOString();
    return { ...version, shareId, mine: {}, sent: [], owner: { userId, name: from }, updatedAt };
  });
}

/** What the person shared themselves is changed on their computer. */
function roleOf({ id, email }: PhonePerson, { recipients, invited, sender }: PackageManifest): ShareRole {
  if (sender.userId === id) return 'view';
  // An entry under the person's id goes before an invitation to their email. The email is
  // lowercased on this side only, and whoever is found in neither list may just view.
  const own = recipients.find(({ userId }) => userId === id);
  return own?.role ?? invited?.find((one) => one.email === email?.toLowerCase())?.role ?? 'view';
}

function isLater(one: string, other: string): boolean {
  // A time that can't be parsed gives NaN, and comparing with it is false, so such an update is
  // not taken.
  return Date.parse(one) > Date.parse(other);
}

function isPackage(value: InboxPackage): boolean {
  // `Object` turns null into an empty object, so a broken entry fails the test on its ids instead
  // of throwing.
  const { packageId, shareId, sender } = Object(value) as InboxPackage;
  const ids = [packageId, shareId, sender?.userId, sender?.device?.id];
  return ids.every((id) => typeof id === 'string' && SHARE_ID_RE.test(id));
}
