// Whether a comment really comes from the person it names, told by its signature and the keys that are known.
import type { LocalCommentRecord } from './comment-record.ts';

/** "carried": nobody here knows the author, but the comment came with a private copy from someone else. */
export type AuthorVerdict = 'verified' | 'unverified' | 'carried';

/** What private sharing knows of signatures and keys. */
export interface AuthorKeys {
  /** The person whose identity is bound here. */
  boundUserId: () => string | null;
  /** The bytes that an author's signature covers. */
  recordBytes: (record: LocalCommentRecord) => Uint8Array;
  verifySignature: (publicKey: string, bytes: Uint8Array, signature: string) => boolean;
  /** This computer's own keys for a user. */
  peek: (userId: string) => { signPublicKey: string } | null;
  pinnedSignKeys: { get(userId: string): ReadonlySet<string> | undefined };
}

export function commentAuthorCheck(keys: AuthorKeys): (record: LocalCommentRecord) => AuthorVerdict {
  return (record) => {
    const { sig, author, via } = record;
    if (!sig || !keys.verifySignature(sig.by, keys.recordBytes(record), sig.sig)) return 'unverified';
    if (author.id === keys.boundUserId()) {
      return keys.peek(author.id)?.signPublicKey === sig.by ? 'verified' : 'unverified';
    }
    const pinned = keys.pinnedSignKeys.get(author.id);
    if (pinned?.size) return pinned.has(sig.by) ? 'verified' : 'unverified';
    return via && via.id !== author.id ? 'carried' : 'unverified';
  };
}
