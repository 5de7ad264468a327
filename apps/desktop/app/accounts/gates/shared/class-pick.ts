// A page that was given to a class: the names to pick from, and the address that a picked name opens. Nobody is signed in
// for it: the service knows a device by an id that this browser keeps.
import type { PickInfo } from '#shared/service/gates.ts';
import { trackFeature } from '../../../core/analytics/feature-use.ts';
import { normalizeAssignCode } from '../../../publishing/classes/assign-code.ts';

export const PICK_DEVICE_KEY = 'lx_pick_device_v1';

/** What follows "/a/" in an address; an empty text for every other one. */
export function codeFromPath(pathname: string): string {
  try {
    return decodeURIComponent(/^\/a\/([^/?#]+)/.exec(pathname)?.[1] ?? '');
  } catch {
    return '';
  }
}

/** Empty where nothing can be kept. */
export function deviceId(): string {
  try {
    const known = localStorage.getItem(PICK_DEVICE_KEY);
    if (known) return known;
    const made = [...crypto.getRandomValues(new Uint8Array(12))];
    const id = made.map((byte) => byte.toString(16).padStart(2, '0')).join('');
    localStorage.setItem(PICK_DEVICE_KEY, id);
    return id;
  } catch {
    return '';
  }
}

/** Null for a code that the service doesn't know. */
export async function readClass(code: string): Promise<PickInfo | null> {
  const answer = await fetch(routeOf(code), { credentials: 'omit' });
  if (answer.status === 404) return null;
  if (!answer.ok) throw new Error(`status ${answer.status}`);
  return answer.json();
}

export type PickAnswer = { kind: 'opened'; address: string } | { kind: 'limited' | 'closed' };

export async function pickName(code: string, ref: string): Promise<PickAnswer> {
  const answer = await fetch(`${routeOf(code)}/pick`, {
    method: 'POST',
    credentials: 'omit',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ ref, device: deviceId() }),
  });
  if (answer.status === 429) return { kind: 'limited' };
  if (answer.status === 410) return { kind: 'closed' };
  if (!answer.ok) throw new Error(`status ${answer.status}`);
  const { url } = (await answer.json()) as { url?: unknown };
  const address = URL.parse(String(url ?? ''), location.origin);
  if (!url || !address || !/^https?:$/.test(address.protocol)) throw new Error('no address to open');
  trackFeature('assignment.pick');
  return { kind: 'opened', address: address.href };
}

function routeOf(code: string): string {
  return `/api/v1/a/${encodeURIComponent(normalizeAssignCode(code))}`;
}
