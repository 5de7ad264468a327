// Where the service's API answers, for the host that the shell runs in.

import { inLocalWorkspaceView, isElectron } from '../host/host.ts';
import { API_ORIGIN } from '../settings.ts';

export const API_PATH = '/api/v1';

/** What every route's path is put behind. */
export function apiBase(): string {
  return isElectron() && !inLocalWorkspaceView() ? API_ORIGIN + API_PATH : API_PATH;
}

/** The address to fetch in this window: of a route's path, of a path under the API, or of a full address. */
export function apiUrl(address: string): string {
  const isRoute = /^\/(?!\/|api\/v1(?:[/?#]|$))/.test(address);
  return isRoute ? apiBase() + address : apiResourceUrl(address);
}

/** The address to load a service resource from, such as a page's thumbnail. Other addresses come back unchanged. */
export function apiResourceUrl(address: string): string {
  if (!isElectron() || inLocalWorkspaceView()) return address;
  if (/^\/api\/v1(?=[/?#]|$)/.test(address)) return API_ORIGIN + address;
  if (!/^https?:/i.test(address) || !URL.canParse(address)) return address;
  const { origin, pathname } = new URL(address);
  return origin === location.origin && pathname.startsWith(`${API_PATH}/`)
    ? API_ORIGIN + address.slice(origin.length)
    : address;
}
