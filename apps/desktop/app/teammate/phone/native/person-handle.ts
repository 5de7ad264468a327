// By which the phone's program knows people: it never learns their ids.
const HANDLE_DIGITS = 8;

/** 8 hexadecimal digits. */
export async function personHandle(userId: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(userId));
  return new Uint8Array(digest).toHex().slice(0, HANDLE_DIGITS);
}

/** In lower case; null for what is none. */
export function handleIn(value: unknown): string | null {
  return typeof value === 'string' && /^[\da-f]{8}$/i.test(value) ? value.toLowerCase() : null;
}
