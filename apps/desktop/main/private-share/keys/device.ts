// This computer as one of the person's devices: registered once for an account and its box key.
import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import {
  deviceProofBytes,
  type RegisterDevice,
  SHARE_ID_RE,
  SHARE_ROUTES,
} from '#shared/crypto/share/service-routes.ts';
import { signBytes } from '#shared/crypto/signatures.ts';
import { atomicWrite } from '../../files/atomic-write.ts';
import type { ShareServiceDeps } from '../context.ts';

/**
 * Answers the id kept in the device file while it still fits; otherwise registers and writes the
 * new one down. Throws when nobody is signed in.
 */
export async function registeredDevice(deps: ShareServiceDeps): Promise<string> {
  const me = deps.me();
  if (!me) throw new Error('signed-out');
  const { boxPublicKey: boxKey, signPublicKey: signKey, signSecretKey } = deps.keys();
  const known = await readDeviceFile(deps.deviceFile);
  // The file holds a single registration, so another account or a new box key leads to a new one
  // that replaces it.
  if (known?.userId === me.id && known.boxKey === boxKey && isId(known.deviceId)) return known.deviceId;
  const body: RegisterDevice = {
    name: deps.deviceName,
    platform: deps.platform,
    boxKey,
    signKey,
    proof: bytesToB64(signBytes(signSecretKey, deviceProofBytes(me.id, boxKey, signKey))),
  };
  const answer = await deps.api.json('POST', SHARE_ROUTES.devices, body);
  // An answer of null becomes an empty object here, and fails below for want of an id.
  const { id } = Object(answer.body) as { id?: unknown };
  // Throwing before the write keeps a bad id out of the file, so the next call registers again.
  if (answer.status >= 300 || !isId(id)) throw new Error(`register ${answer.status}`);
  await mkdir(dirname(deps.deviceFile), { recursive: true, mode: 0o700 });
  await atomicWrite(deps.deviceFile, JSON.stringify({ userId: me.id, deviceId: id, boxKey }));
  deps.log?.(`[private-share] device registered id=${id.slice(0, 8)}`);
  return id;
}

async function readDeviceFile(path: string): Promise<Record<string, unknown> | null> {
  try {
    // Text such as "null" parses, too; as an object it has no userId and matches no account.
    return Object(JSON.parse(await readFile(path, 'utf8'))) as Record<string, unknown>;
  } catch {
    // Missing or broken, the file counts as no registration.
    return null;
  }
}

function isId(value: unknown): value is string {
  return typeof value === 'string' && SHARE_ID_RE.test(value);
}
