// Devices that came later get the keys of the packages that wait for them.
import { b64ToBytes } from '#shared/crypto/base64.ts';
import { sealFileKey } from '#shared/crypto/envelope.ts';
import { type KeysNeeded, SHARE_ROUTES } from '#shared/crypto/share/service-routes.ts';
import { type ShareContext, trustedDevices } from './context.ts';

/**
 * Only to oneself and to those whom the share names, and what was sent back only to whom it went: whatever the service
 * lists. Answers how many devices were helped.
 */
export async function reseal(context: ShareContext): Promise<number> {
  const { api, asDevice, keys, records, person, log } = context;
  const device = await asDevice();
  const { boxSecretKey } = keys();
  const needed = await api.json('GET', SHARE_ROUTES.needsKeys, undefined, device);
  if (needed.status >= 300 || !Array.isArray(needed.body)) return 0;
  let count = 0;
  for (const { shareId, packageId, devices } of needed.body as KeysNeeded[]) {
    const record = await records.get(shareId);
    const fileKey = b64ToBytes(record?.packageKeys?.[packageId]);
    if (!record || record.stopped || !fileKey) continue;
    const { side, owner, recipients } = record;
    const meant = new Set(
      side === 'received' ? [owner.userId] : [person().id, ...recipients.flatMap(({ userId }) => userId ?? [])],
    );
    const targets: { id: string; publicKey: string }[] = [];
    for (const one of devices) {
      const trusted = meant.has(one.userId) ? await trustedDevices(context, one.userId, [one]) : [];
      targets.push(...trusted.map(({ id, boxKey }) => ({ id, publicKey: boxKey })));
    }
    if (!targets.length) continue;
    const seals = sealFileKey(boxSecretKey, targets, fileKey);
    fileKey.fill(0);
    const { status, body } = await api.json('POST', SHARE_ROUTES.keys(packageId), { keys: seals }, device);
    const { added } = Object(body) as { added?: unknown };
    if (status < 300 && typeof added === 'number') count += added;
  }
  if (count) log(`[private-share] resealed to ${count} device(s)`);
  return count;
}
