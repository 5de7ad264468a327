// A package on its way is a sealed stream. It is taken only when it comes from the device that it should come from, for
// this person, and holds exactly the files that its sender has signed.
import type { DeviceKey } from '../device-key.ts';
import { sha256Hex } from '../digests.ts';
import { openWithKey } from '../envelope.ts';
import { openFrames } from '../stream/frame-reader.ts';
import { joined, sealFrames } from '../stream/frame-writer.ts';
import { STREAM_KEY_BYTES } from '../stream/stream-keys.ts';
import { manifestBytes, parseArchive, type ReadPackage } from './archive.ts';
import { PackageError, type PackageManifest } from './manifest.ts';
import type { DeviceKeys } from './pin-rule.ts';

export interface ExpectedPackage {
  /** The sealed stream. */
  cipher: Uint8Array;
  /** The keys by which the sender's device is known here. */
  senderKeys: DeviceKeys;
  me: string;
  meEmail: string | null;
  shareId: string;
  verify: (signKey: string, bytes: Uint8Array, signature: Uint8Array) => boolean;
}

export function sealPackage(key: Uint8Array, archive: Uint8Array): Uint8Array<ArrayBuffer> {
  return sealFrames(key, { kind: 'file', name: 'package', type: '' }, archive);
}

export function openWithFileKey(
  fileKey: Uint8Array | null | undefined,
  expected: ExpectedPackage,
): ReadPackage {
  if (fileKey?.length !== STREAM_KEY_BYTES) throw new PackageError('bad-key');
  const opened = parseArchive(openStream(fileKey, expected.cipher));
  const { manifest, signature, entries } = opened;
  const { signKey, boxKey } = expected.senderKeys;
  if (manifest.sender.signKey !== signKey || manifest.sender.boxKey !== boxKey)
    throw new PackageError('wrong-sender');
  if (!expected.verify(signKey, manifestBytes(manifest), signature)) throw new PackageError('bad-signature');
  if (manifest.shareId !== expected.shareId) throw new PackageError('bad-archive', 'share id');
  if (!isFor(manifest, expected)) throw new PackageError('not-a-recipient');
  if (!isAsSigned(manifest, entries.files)) throw new PackageError('bad-archive', 'files');
  return opened;
}

/** For a device whose secret stays in its key store. */
export async function openPackageWithKey(
  envelope: unknown,
  key: DeviceKey,
  expected: ExpectedPackage,
): Promise<ReadPackage> {
  const fileKey = await openWithKey(envelope, key, expected.senderKeys.boxKey);
  try {
    return openWithFileKey(fileKey, expected);
  } finally {
    fileKey?.fill(0);
  }
}

function openStream(key: Uint8Array, cipher: Uint8Array): Uint8Array {
  try {
    return joined(openFrames(key, cipher).data);
  } catch (error) {
    throw new PackageError('bad-frames', (error instanceof Error ? error.message : String(error)).slice(0, 80));
  }
}

function isFor({ recipients, invited, sender }: PackageManifest, { me, meEmail }: ExpectedPackage): boolean {
  return (
    recipients.some(({ userId }) => userId === me) ||
    Boolean(meEmail && invited?.some(({ email }) => email === meEmail.toLowerCase())) ||
    sender.userId === me
  );
}

/** Every member holds the package's key, so only the signed list says which files are the sender's. */
function isAsSigned({ files }: PackageManifest, sent: ReadonlyMap<string, Uint8Array>): boolean {
  const listed = new Map(files.map((file) => [file.path, file]));
  return (
    listed.size === files.length &&
    listed.size === sent.size &&
    [...sent].every(([path, bytes]) => {
      const file = listed.get(path);
      return file?.size === bytes.length && file.sha256 === sha256Hex(bytes);
    })
  );
}
