// What the files of the kept memory are called. A name tells to which account and which key a file belongs, and says
// nothing else about either.
import { newAtRestKey } from '#shared/crypto/at-rest.ts';
import { sha256Hex } from '#shared/crypto/digests.ts';

export const JOURNAL = 'kept-journal';
/** The kind of the file that says when a generation was last used. */
export const USED = 'used';

/** Account, generation, kind. */
export const NAME_RE = /^kept\.([0-9a-f]{32})\.([0-9a-z]+-[0-9a-f]{8})\.(.+)$/;

export function sha256(data: string | Uint8Array): string {
  return sha256Hex(typeof data === 'string' ? new TextEncoder().encode(data) : data);
}

export function keptAccountName(accountId: string): string {
  return sha256(accountId).slice(0, 32);
}

export function accountPrefix(account: string): string {
  return `kept.${account}.`;
}

export function keyName(account: string, generation: string): string {
  return `${accountPrefix(account)}${generation}`;
}

export function fileName(account: string, generation: string, kind: string): string {
  return `${keyName(account, generation)}.${kind}`;
}

export function partKind(part: string): string {
  return `part-${part}`;
}

export function newGenerationName(now: number): string {
  return `${now.toString(36)}-${sha256(newAtRestKey()).slice(0, 8)}`;
}

/** When a generation was made, as its name says. */
export function bornAt(generation: string): number {
  const time = Number.parseInt(generation, 36);
  return Number.isFinite(time) ? time : 0;
}
