// Signs what the person at this computer comments, and says of every comment whether it really comes from the person it
// names. Until there are keys, comments stay unsigned and everybody counts as the one they say they are.
import { type AuthorVerdict, commentAuthorCheck } from '#shared/comments/comment-author.ts';
import type { LocalCommentRecord } from '#shared/comments/comment-record.ts';
import { recordBytes } from '#shared/crypto/share/signed-comments.ts';

export interface CommentIdentity {
  userId: string;
  signPublicKey: string;
  sign: (bytes: Uint8Array) => string;
  verify: (publicKey: string, bytes: Uint8Array, signature: string) => boolean;
  pinnedSignKeys: ReadonlyMap<string, ReadonlySet<string>>;
}

export interface CommentKeys {
  /** From now on comments are the work of this person, or of nobody. */
  use(identity: CommentIdentity | null): void;
  signer(record: LocalCommentRecord): LocalCommentRecord;
  verify(record: LocalCommentRecord): AuthorVerdict;
}

export function createCommentKeys(): CommentKeys {
  let current: CommentIdentity | null = null;
  let check: ((record: LocalCommentRecord) => AuthorVerdict) | null = null;
  return {
    use(identity) {
      current = identity;
      check =
        identity &&
        commentAuthorCheck({
          boundUserId: () => identity.userId,
          recordBytes,
          verifySignature: identity.verify,
          peek: (userId) => (userId === identity.userId ? identity : null),
          pinnedSignKeys: identity.pinnedSignKeys as Map<string, ReadonlySet<string>>,
        });
    },
    signer: (record) => (current ? signedComment(record, current) : record),
    verify(record) {
      const isFromHere = !record.sig && !record.via && isOwn(record, current?.userId);
      return !check || isFromHere ? 'verified' : check(record);
    },
  };
}

/** One's own, with a signature; anybody else's as it is. */
export function signedComment(
  record: LocalCommentRecord,
  { userId, signPublicKey, sign }: Pick<CommentIdentity, 'userId' | 'signPublicKey' | 'sign'>,
): LocalCommentRecord {
  if (record.author.id !== userId) return record;
  return { ...record, sig: { by: signPublicKey, sig: sign(recordBytes(record)) } };
}

/** What was written here before anybody had signed in counts, too. */
function isOwn({ author }: LocalCommentRecord, userId: string | undefined): boolean {
  return author.id === userId || author.id === 'local';
}
