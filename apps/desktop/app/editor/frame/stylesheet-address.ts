// A page names its stylesheets by addresses of its own host. The shell shows parts of pages itself, and reads the same
// stylesheets from its own origin.
import { appOriginOf, isDocumentHost, LOCAL_SCHEME } from '#shared/shell/local-hosts.ts';

/** The address on the shell's origin; null when the shell can't read this stylesheet. */
export function viewSheetHref(address: string, origin: string): string | null {
  if (address.startsWith(`${origin}/`)) return address;
  if (!URL.canParse(address)) return null;
  const url = new URL(address);
  const isOfDocument =
    url.protocol === LOCAL_SCHEME
      ? url.hostname.toLowerCase().startsWith('d-')
      : isDocumentHost(url.hostname) && appOriginOf(url.origin) === origin;
  if (!isOfDocument) return null;
  if (url.pathname.startsWith('/static/')) return origin + url.pathname + url.search;
  if (!url.pathname.startsWith(PREVIEW)) return null;
  return `${origin}/api/v1/media/raw/${url.pathname.slice(PREVIEW.length)}`;
}

const PREVIEW = '/api/v1/preview/';
