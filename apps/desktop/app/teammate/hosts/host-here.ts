// Which host a page works with: the computer's own program where there is one, otherwise the service.
import type { TeammateAgentBridge, TeammateW3 } from '#shared/shell/teammate-agent.ts';
import type { FetchRaw } from '#shared/teammate/transfer/upload-parts.ts';
import { idbStore } from '../../core/asks/idb-store.ts';
import { claimNativeBridge, hasNativeCap, nativeCall } from '../../core/phone/bridge.ts';
import type { ShellBridge } from '../../private-share/kept/shell-stores.ts';
import { bridgeKeyStore } from '../devices/phone-key-store.ts';
import { keptOffered, keptPage } from '../transfer/previews/kept-page.ts';
import type { TeammateHost } from './teammate-host.ts';
import type { SocketEvent } from './web-events.ts';

declare global {
  interface Window {
    lxTeammateAgent?: TeammateAgentBridge;
    teammateW3?: TeammateW3;
  }
}

export interface HostHereOptions {
  api(method: string, path: string, body?: unknown): Promise<unknown>;
  fetchRaw: FetchRaw;
  onSocketEvent(hear: (event: SocketEvent) => void): () => void;
  /** Null as long as nobody is signed in. */
  me: { userId: string } | null;
}

/** The browser's own records, for all of its people. */
export const TEAMMATE_DATABASE = 'lx-teammate';

/** Null where nothing can be done: nobody is signed in, and there is no program beside the page. */
export async function teammateHostHere(
  options: HostHereOptions,
): Promise<(TeammateHost & { end(): void }) | null> {
  const { api, fetchRaw, onSocketEvent, me } = options;
  const { lxTeammateAgent: bridge, teammateW3: w3 } = window;
  if (bridge && w3 && (await hasKeys(bridge))) {
    const { createAgentHost } = await import('./agent-host.ts');
    return createAgentHost({ bridge, w3, api, onSocketEvent, me });
  }
  if (!me) return null;
  const [{ createWebHost }, { browserWebAuthn, nativeWebAuthn }] = await loadWebHost();
  const phone = claimNativeBridge() ? { has: hasNativeCap, call: nativeCall } : null;
  const native = phone && bridgeKeyStore(phone);
  const kept = phone && keptOffered(phone) ? { phoneKeeps: true, eraseKept: () => eraseKept(phone, me) } : {};
  const store = idbStore(TEAMMATE_DATABASE);
  const webauthn = nativeWebAuthn() ?? browserWebAuthn();
  return createWebHost({ api, fetchRaw, onSocketEvent, me, native, store, webauthn, ...kept });
}

/** What the phone's program remembers of the person. */
async function eraseKept(phone: ShellBridge, { userId }: { userId: string }): Promise<boolean> {
  const kept = await keptPage(phone, userId);
  return (await kept?.page.erase(kept.accountOf(userId))) === true;
}

/** May be fetched ahead. */
export function loadWebHost() {
  return Promise.all([import('./web-host.ts'), import('../devices/passkeys/unlock-key.ts')]);
}

/** Where the system keeps no keys, the program can't seal anything: the page's own key does. */
async function hasKeys(bridge: { status(): Promise<unknown> }): Promise<boolean> {
  try {
    await bridge.status();
    return true;
  } catch (error) {
    return !/\bNO_KEYS\b/.test(String((error as Error)?.message));
  }
}
