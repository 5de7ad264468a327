// Fetches what waits for this device, and lands what really comes from the person it names. What is refused is gone for
// good; what failed on the way waits, and with it the later packages of its share.
import { open, sealedBy } from '#shared/crypto/envelope.ts';
import { PackageError } from '#shared/crypto/share/manifest.ts';
import { openWithFileKey } from '#shared/crypto/share/open-package.ts';
import { type InboxPackage, SHARE_ID_RE, SHARE_ROUTES } from '#shared/crypto/share/service-routes.ts';
import { verifySignature } from '#shared/crypto/signatures.ts';
import type { LandedPackage } from '#shared/shell/private-share.ts';
import { type ShareContext, shareView, short, trustedDevices } from './context.ts';
import { land } from './landing.ts';
import { pinMembers } from './sending.ts';

/** Fails with "signed-out" or "account-changed" when the person goes or another one comes. */
export async function receive(context: ShareContext): Promise<LandedPackage[]> {
  const { api, asDevice, person, log } = context;
  const me = person();
  let device = await asDevice();
  const look = () => api.json('GET', SHARE_ROUTES.inbox, undefined, device);
  let { status, body } = await look();
  if (status === 403) {
    await context.forgetDevice();
    device = await asDevice();
    ({ status, body } = await look());
  }
  if (status >= 300 || !Array.isArray(body)) return [];
  const landed: LandedPackage[] = [];
  const waiting = new Set<string>();
  /** Nobody has sealed the key of one of their packages for this device yet. */
  const locked = new Set<string>();
  for (const waits of (body as InboxPackage[]).filter(isPackage)) {
    if (person().id !== me.id) throw new Error('account-changed');
    const { packageId, shareId } = waits;
    if (!waits.envelope) locked.add(shareId);
    if (!waits.envelope || waiting.has(shareId)) continue;
    if (locked.has(shareId) && !(await isComingBack(context, waits))) continue;
    try {
      const one = await landOne(context, waits, device);
      if (one) {
        landed.push(one);
        // Others may have commented on it: their names are worth as much as their keys.
        await pinMembers(context, shareId, me.id);
      }
    } catch (error) {
      if (!(error instanceof PackageError)) {
        waiting.add(shareId);
        log(
          `[private-share] not landed yet share=${short(shareId)}: ${String((error as Error).message).slice(0, 80)}`,
        );
        continue;
      }
      log(`[private-share] refused share=${short(shareId)} ${error.code}`);
    }
    await api.json('POST', SHARE_ROUTES.ack(packageId), {}, device);
  }
  return landed;
}

/** It stands for itself: the computer that could open what the person has shared themself may be lost. */
async function isComingBack(context: ShareContext, { shareId, sender }: InboxPackage): Promise<boolean> {
  const { id: me } = context.person();
  return sender.userId !== me && (await shareView(context, shareId))?.owner.userId === me;
}

async function landOne(
  context: ShareContext,
  { packageId, shareId, sender, envelope }: InboxPackage,
  device: Record<string, string>,
): Promise<LandedPackage | null> {
  const { api, keys, person } = context;
  const { id: me, email: meEmail } = person();
  const { boxSecretKey, boxPublicKey, signPublicKey } = keys();
  const isOwnKey = sender.device.boxKey === boxPublicKey && sender.device.signKey === signPublicKey;
  const [trusted] =
    sender.userId === me && isOwnKey
      ? [sender.device]
      : await trustedDevices(context, sender.userId, [sender.device]);
  if (!trusted || !sealedBy(envelope, trusted.boxKey)) throw new PackageError('wrong-sender');
  const fileKey = open(envelope, boxSecretKey);
  const blob = await api.bytes('GET', SHARE_ROUTES.blob(packageId), undefined, device);
  if (blob.status >= 300) throw new Error(`blob ${blob.status}`);
  try {
    const received = openWithFileKey(fileKey, {
      cipher: blob.body,
      senderKeys: trusted,
      me,
      meEmail,
      shareId,
      verify: verifySignature,
    });
    if (received.manifest.sender.userId !== sender.userId) throw new PackageError('wrong-sender');
    return await land(context, received, sender);
  } finally {
    fileKey?.fill(0);
  }
}

function isPackage(value: InboxPackage): boolean {
  const { packageId, shareId, sender } = Object(value) as InboxPackage;
  const ids = [packageId, shareId, sender?.userId, sender?.device?.id];
  return ids.every((id) => typeof id === 'string' && SHARE_ID_RE.test(id));
}
