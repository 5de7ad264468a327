// The invitation link that opens a connection between firms: a token, and the fingerprint of the inviter's key. It is
// read while the app starts, so this file imports nothing.

export interface ConnectLink {
  token: string;
  fingerprint: string;
}

export const CONNECT_HASH_KEY = 'connect';
export const CONNECT_TOKEN_RE = /^[\w-]{16,128}$/;
export const CONNECT_FP_RE = /^[\w-]{16,128}$/;

/** The link in the hash of an address, or in its stored form (token, dot, fingerprint); null for everything else. */
export function parseConnectLink(value: unknown): ConnectLink | null {
  if (typeof value !== 'string' || value === '') return null;
  const hash = value.trim().replace(/^#/, '');
  const pair = hash.split('&').find((part) => part.startsWith(`${CONNECT_HASH_KEY}=`));
  if (pair === undefined && hash.includes('=')) return null;
  let link: string;
  try {
    link = decodeURIComponent(pair?.slice(CONNECT_HASH_KEY.length + 1) ?? hash);
  } catch {
    return null;
  }
  const dot = link.lastIndexOf('.');
  if (dot < 0) return null;
  const token = link.slice(0, dot);
  const fingerprint = link.slice(dot + 1);
  return CONNECT_TOKEN_RE.test(token) && CONNECT_FP_RE.test(fingerprint) ? { token, fingerprint } : null;
}

/** The hash of an invitation's address. */
export function connectLinkHash({ token, fingerprint }: ConnectLink): string {
  return `#${CONNECT_HASH_KEY}=${token}.${fingerprint}`;
}
