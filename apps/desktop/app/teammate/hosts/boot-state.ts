// Lets a host play one way in which the teammate can begin, so that each of its first screens can be reached and looked at.
import { HostError } from './host-errors.ts';
import type { TeammateHost } from './teammate-host.ts';

const STATES = ['wiped', 'storage', 'too-many', 'off', 'error', 'no-space', 'disabled'] as const;
export type BootState = (typeof STATES)[number];

const DEVICE_CODES: Partial<Record<string, string>> = {
  wiped: 'DEVICE_WIPED',
  storage: 'DEVICE_STORAGE_UNAVAILABLE',
  'too-many': 'TOO_MANY_DEVICES',
};

/** Any other state changes nothing. */
export function withBootState(host: TeammateHost, state: BootState | (string & {})): TeammateHost {
  // An unknown state gets the very host it passed in, not a copy.
  if (!(STATES as readonly string[]).includes(state)) return host;
  const { provisionalMe: _, ...members } = host as TeammateHost & { provisionalMe?: unknown };
  // Shared by the two device methods below, which is why it can change. States without a device
  // code leave it undefined, and `ensureDevice` then goes straight to the host.
  let code = Object.hasOwn(DEVICE_CODES, state) ? DEVICE_CODES[state] : undefined;
  return {
    ...members,
    async ensureDevice() {
      if (code) throw new HostError(`[teammate-device] ${code}`, code);
      return host.ensureDevice();
    },
    async setUpDeviceAgain() {
      // Only `wiped` can be mended here, and only once. The first call clears the code, so that
      // the next `ensureDevice` reaches the real host; later calls go to the host's own method, if
      // it has one.
      if (state !== 'wiped' || !code) return host.setUpDeviceAgain?.();
      code = undefined;
    },
    async workspaces() {
      if (state === 'off') throw refused(404);
      if (state === 'error') throw refused(500);
      if (state === 'no-space') return [];
      const all = await host.workspaces();
      if (state !== 'disabled') return all;
      // Personal spaces stay as they are. Changed spaces are copies, so the host's own objects
      // keep their value.
      return all.map((space) => (space.kind === 'STANDARD' ? { ...space, enabled: false } : space));
    },
  };
}

function refused(status: number): Error & { status: number } {
  return Object.assign(new Error(`[teammate-config] ${status}`), { status });
}
