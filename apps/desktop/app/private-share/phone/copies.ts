// The private copies on this phone. Each lies here sealed as it came, with what was commented on it.
import type { CommentSet } from '#shared/comments/comment-record.ts';
import { openJsonWithKey, type SealedEnvelope, sealFromKey } from '#shared/crypto/envelope.ts';
import type { ShareRole } from '#shared/crypto/share/manifest.ts';
import type { DeviceKeys } from '#shared/crypto/share/pin-rule.ts';
import { answerOf, changeRecord, db, readRecord, readRecords } from './database.ts';
import type { PhoneKeys } from './phone-keys.ts';
import { copyPlace } from './phone-records.ts';

/** What is known of a copy without its package. */
export interface CopyFacts {
  shareId: string;
  /** The package's key, sealed for this phone. */
  envelope: SealedEnvelope;
  senderDevice: DeviceKeys;
  /** Page path to the comments written here. */
  mine: Record<string, CommentSet>;
  /** Those of them that the owner has been sent. */
  sent: string[];
  /** Until it is first opened. */
  fresh: boolean;
  myRole: ShareRole;
  owner: { userId: string; name: string };
  /** Sealed for this phone by itself. */
  title: SealedEnvelope;
  /** When its owner made this version. */
  versionAt: string;
  /** The last change made on this phone. */
  updatedAt: string;
  stopped?: boolean;
  /** Who has last sent the person's own page back; that is looked at on a computer. */
  returnedBy?: string;
}

export interface PhoneCopy extends CopyFacts {
  /** The sealed package as it was received. */
  cipher: Uint8Array;
}

export type ListedCopy = Omit<CopyFacts, 'title'> & { title: string };

export async function loadCopy(userId: string, shareId: string): Promise<PhoneCopy | null> {
  const stored = (await db()).transaction(['copies', 'packages']);
  const key = copyPlace(userId, shareId);
  const [facts, cipher] = await Promise.all([
    answerOf<CopyFacts | undefined>(stored.objectStore('copies').get(key)),
    answerOf<Uint8Array | undefined>(stored.objectStore('packages').get(key)),
  ]);
  return facts && cipher ? { ...facts, cipher } : null;
}

export async function readFacts(userId: string, shareId: string): Promise<CopyFacts | null> {
  return (await readRecord<CopyFacts>('copies', copyPlace(userId, shareId))) ?? null;
}

/** A copy that isn't there stays so. */
export async function changeCopy(
  userId: string,
  shareId: string,
  change: (now: CopyFacts) => CopyFacts,
): Promise<void> {
  await changeRecord<CopyFacts>('copies', copyPlace(userId, shareId), (now) => now && change(now));
}

/** Takes a package in; `facts` answers undefined when it isn't wanted. */
export async function keepPackage(
  userId: string,
  shareId: string,
  cipher: Uint8Array,
  facts: (now: CopyFacts | undefined) => CopyFacts | undefined,
): Promise<void> {
  const alongside = { store: 'packages', value: cipher } as const;
  await changeRecord<CopyFacts>('copies', copyPlace(userId, shareId), facts, alongside);
}

/** The newest first. */
export async function listCopies(userId: string, keys: PhoneKeys): Promise<ListedCopy[]> {
  const facts = await readRecords<CopyFacts>('copies', copyPlace(userId));
  const listed = facts.map(async (one) => {
    const title = await openJsonWithKey(one.title, keys.deviceKey);
    return { ...one, title: typeof title === 'string' ? title : '' };
  });
  return (await Promise.all(listed)).sort((one, other) => other.versionAt.localeCompare(one.versionAt));
}

export function sealTitle(title: string, { deviceKey }: PhoneKeys): Promise<SealedEnvelope> {
  return sealFromKey(deviceKey, deviceKey.publicKey, new TextEncoder().encode(JSON.stringify(title)));
}
