// The names of the hosts that the desktop program and the development service serve on this computer. Every other place
// asks here.
//
// Each family has an app host and, beside it, one host per opened document, so that a browser keeps them in
// origins of their own:
//   lxcloud    the main window            app.lxcloud.localhost    d-<32 hex digits>.lxcloud.localhost
//   lxlocal    the workspace on this      app.lxlocal.localhost    d-<32 hex digits>.lxlocal.localhost
//              computer
//   lxservice  the development service    app.lxservice.localhost  d-<32 hex digits>.lxservice.localhost
//              in a plain browser
// Addresses of the older form `lxlocal://app/…` and `lxlocal://d-…/…` are still read.

export type HostFamily = 'lxcloud' | 'lxlocal' | 'lxservice';

export const CLOUD_APP_HOST = 'app.lxcloud.localhost';
export const LOCAL_APP_HOST = 'app.lxlocal.localhost';
export const SERVICE_APP_HOST = 'app.lxservice.localhost';
/** What the service's app and the documents beside it share. */
export const SERVICE_SITE = 'lxservice.localhost';
/** The app once more, for whoever tries how the teammate is opened at a place of its own. */
export const SERVICE_TEAMMATE_HOST = 'tiravel.lxservice.localhost';
/** The app inside a scripted phone. */
export const SERVICE_PHONE_HOST = 'phone.localhost';
/** The teammate's demo has an origin of its own: nothing that a browser keeps there is the person's. */
export const SERVICE_DEMO_HOST = 'demo.localhost';

export function isDemoHost(host: string): boolean {
  return /^demo\.(?:lx(?:cloud|local)\.)?localhost(?::\d+)?$/i.test(host);
}

/** Beside this app; null beside one that has no demo. */
export function demoOriginOf(origin: string): string | null {
  if (!URL.canParse(origin)) return null;
  const { protocol, hostname, port } = new URL(origin);
  const family = localFamilyOf(hostname);
  if (!family) return null;
  const host = family === 'lxservice' ? SERVICE_DEMO_HOST : `demo.${family}.localhost`;
  return `${protocol}//${host}${port && `:${port}`}`;
}

/** The origin of the app beside a page of the demo. */
export function appOriginBesideDemo(address: string): string {
  const { protocol, host } = new URL(address);
  const app = host.toLowerCase().replace(/^demo\.localhost/, SERVICE_APP_HOST);
  return `${protocol}//${app.replace(/^demo\./, 'app.')}`;
}

/** What follows the capability in a document's host name. */
export const CAP_HOST_SUFFIX = '.lxlocal.localhost';
export const CLOUD_CAP_HOST_SUFFIX = '.lxcloud.localhost';
export const SERVICE_CAP_HOST_SUFFIX = '.lxservice.localhost';

/** The scheme of the older addresses, as `URL.protocol` gives it. */
export const LOCAL_SCHEME = 'lxlocal:';

/** A host name, with or without its port, or null for a host that isn't ours. */
export function localFamilyOf(host: string): HostFamily | null {
  return hostParts(host)?.family ?? null;
}

/** Is this the host of one opened document, in any family? */
export function isDocumentHost(host: string): boolean {
  return idOfLabel(hostParts(host)?.label ?? '') !== null;
}

/** The host name of a document: `id` is 32 hexadecimal digits. */
export function documentHostName(family: HostFamily, id: string): string {
  return `d-${id}.${family}.localhost`;
}

/** The digits in a host label `d-…`, in lower case; null when it has any other form. */
export function idOfLabel(label: string): string | null {
  return /^d-([0-9a-f]{32})$/i.exec(label)?.[1]?.toLowerCase() ?? null;
}

/**
 * The origin of the app beside a document: `http://d-….lxlocal.localhost:47831` gives
 * `http://app.lxlocal.localhost:47831`. Every other origin comes back as it is.
 */
export function appOriginOf(origin: string): string {
  if (!URL.canParse(origin)) return origin;
  const url = new URL(origin);
  if (url.protocol === LOCAL_SCHEME) return idOfLabel(url.hostname) ? `${LOCAL_SCHEME}//app` : origin;
  const parts = hostParts(url.hostname);
  if (!parts || !idOfLabel(parts.label)) return origin;
  return `${url.protocol}//app.${parts.family}.localhost${url.port && `:${url.port}`}`;
}

/** Is this one of the desktop program's own pages, and not a page of the service or of a published site? */
export function isDesktopAppPage(page: { protocol: string; hostname?: string }): boolean {
  if (page.protocol === LOCAL_SCHEME || page.protocol === 'file:') return true;
  const family = localFamilyOf(page.hostname ?? '');
  return family !== null && family !== 'lxservice';
}

/** The host, with its port, below which a service has its published sites; `app` is the host of its app. */
export function sitesHostBeside(app: string): string {
  // A number has no names below it.
  return app.replace(/^(?:127\.0\.0\.1|app\.lxservice\.localhost)(?=:|$)/, 'localhost');
}

function hostParts(host: string): { label: string; family: HostFamily } | null {
  const match = /^([a-z0-9-]+)\.(lxcloud|lxlocal|lxservice)\.localhost(?::\d+)?$/.exec(host.toLowerCase());
  return match ? { label: match[1]!, family: match[2] as HostFamily } : null;
}

/** In a POST of the app to a page's preview address: the host of the open frame whose page has moved there. */
export const MOVED_FRAME_PARAM = 'movedFrame';

/**
 * A frame of this address gets a host that waits for its page, with the page runtime. The app gives that host, by the second
 * name, to the page that it opens next.
 */
export const WAITING_FRAME = '/api/v1/preview/?mode=waiting';
export const WAITING_HOST_PARAM = 'waitingHost';

/** Asked by a page that was edited, at its own host, as it goes. */
export const LEFT_HOST = '/api/v1/preview/?left';

/** With "edit" in a request for a page's file, the answer names the address of the frame in which the page is edited. */
export const FRAME_ADDRESS_HEADER = 'X-LX-Frame';
