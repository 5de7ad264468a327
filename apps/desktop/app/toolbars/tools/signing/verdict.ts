// Whether a signed line still is what was signed.
import type { SignatureRecord } from '#shared/page/signature-request.ts';

export type SignatureVerdict = 'unrecorded' | 'altered' | 'changed' | 'verified';

export interface SignatureFacts {
  record: SignatureRecord | null | undefined;
  blockId: string;
  /** Left out, the mark or the name is not checked; null counts as gone. */
  markDigest?: string | null;
  name?: string | null;
  savedFingerprint: string | null;
  fingerprintNow: string;
}

export function signatureStatus(facts: SignatureFacts): SignatureVerdict {
  const { record, blockId, markDigest, name, savedFingerprint, fingerprintNow } = facts;
  if (!record || record.blockId !== blockId) return 'unrecorded';
  if (markDigest !== undefined && record.imageSha256 && markDigest !== record.imageSha256) return 'altered';
  if (name !== undefined && record.printedName && (name ?? '').trim() !== record.printedName.trim())
    return 'altered';
  if (savedFingerprint && savedFingerprint !== record.documentSha256) return 'changed';
  return record.documentSha256 === fingerprintNow ? 'verified' : 'changed';
}

/** What is no time stays as it is. */
export function signedAtWords(iso: string, locale: string): string {
  const time = new Date(iso);
  if (Number.isNaN(time.getTime())) return iso;
  try {
    return new Intl.DateTimeFormat(locale || undefined, {
      year: 'numeric',
      month: 'short',
      day: 'numeric',
      hour: 'numeric',
      minute: '2-digit',
      timeZoneName: 'short',
    }).format(time);
  } catch {
    return time.toISOString();
  }
}
