// How much a request may bring, so that nobody fills the service's memory.
import { PACKAGE_MAX_BYTES } from '#shared/crypto/share/manifest.ts';
import { MAX_SCREENSHOTS, TICKET_FILES } from '#shared/service/support.ts';

const MIB = 2 ** 20;
/** Padding and frames come on top of a package. */
export const SEALED_MAX = PACKAGE_MAX_BYTES * 1.25;
/** An upload's 64 MB as base64, with room for its names, as on a person's own computer. */
const MOST = 96 * MIB;

/** The largest files that one reply may bring, as base64, and its words. */
const TICKET_REPLY = (MAX_SCREENSHOTS * TICKET_FILES.video.mostBytes * 4) / 3 + 2 * MIB;

const KINDS: readonly [path: RegExp, mostBytes: number][] = [
  [/^\/api\/v1\/private-share\/packages\/[^/]+\/blob$/, SEALED_MAX],
  [/^\/api\/v1\/teammate\/deliveries\/[^/]+\/parts\//, 16 * MIB],
  [/^\/api\/v1\/support\/tickets\/[^/]+\/messages$/, TICKET_REPLY],
  // A few words each, for which nobody needs an account, or which are kept in mind for a while.
  [
    /^\/api\/v1\/(?:auth|passkeys|safety|invitations|share-invites|a|booking-cards|ai\/(?:intake|doc-autocomplete))(?:\/|$)/,
    MIB,
  ],
  // Pieces of files.
  [/^\/api\/v1\/materials\//, 8 * MIB],
  // The last requests stay in memory, with the pages that they are about.
  [/^\/api\/v1\/ai\//, 32 * MIB],
];

export function mostBytesAt(path: string): number {
  return KINDS.find(([one]) => one.test(path))?.[1] ?? MOST;
}
