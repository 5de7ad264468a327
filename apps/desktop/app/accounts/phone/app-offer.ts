// Offers the phone's own app to whoever is here in a phone's browser, and goes on in it at the same place.
import { isNativeShell } from '../../core/phone/bridge.ts';
import type { MobileConfig } from '../../core/phone/mobile-config.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

export type PhonePlatform = 'ios' | 'android';

export interface AppOffer {
  platform: PhonePlatform;
  /** The app's page in the platform's store. */
  storeUrl: string;
}

const API = '/api/v1';
let configuration: Promise<MobileConfig | null> | undefined;

export function phonePlatform(userAgent = navigator.userAgent): PhonePlatform | null {
  if (/iPhone|iPad|iPod/.test(userAgent)) return 'ios';
  return userAgent.includes('Android') ? 'android' : null;
}

/** Null in the app itself, on a computer, and where there is no such app. */
export async function appOffer(): Promise<AppOffer | null> {
  const platform = isNativeShell() ? null : phonePlatform();
  if (!platform) return null;
  // Asked once for the page, whatever comes of it.
  configuration ??= fetch(`${API}/mobile/config`, { credentials: 'omit' })
    .then((answer) => (answer.ok ? (answer.json() as Promise<MobileConfig>) : null))
    .catch(() => null);
  const storeUrl = (await configuration)?.[platform]?.storeUrl;
  return storeUrl ? { platform, storeUrl } : null;
}

/** Leaves the page: for the app where it is installed, else for the store, which brings the person back here later. */
export async function openTheApp({ storeUrl }: AppOffer, go = (address: string) => location.assign(address)) {
  const next = location.pathname + location.search;
  const answer = await tell('open-link', next).catch(() => null);
  const { url } = ((answer?.ok && (await answer.json().catch(() => null))) || {}) as { url?: unknown };
  if (typeof url === 'string' && url) return go(url);
  await tell('app-intent', next).catch(() => null);
  go(storeUrl);
}

function tell(route: string, next: string): Promise<Response> {
  return fetch(`${API}/auth/native/${route}`, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body: JSON.stringify({ next }),
  });
}
