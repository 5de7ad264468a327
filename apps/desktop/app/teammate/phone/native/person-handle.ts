// By which the phone's program knows people: it never learns their ids.
import { sha256Hex } from '#shared/crypto/digests.ts';

const HANDLE_DIGITS = 8;

/** 8 hexadecimal digits. */
export function personHandle(userId: string): string {
  return sha256Hex(new TextEncoder().encode(userId)).slice(0, HANDLE_DIGITS);
}

/** In lower case; null for what is none. */
export function handleIn(value: unknown): string | null {
  return typeof value === 'string' && /^[\da-f]{8}$/i.test(value) ? value.toLowerCase() : null;
}
