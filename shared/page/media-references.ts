/** Where media are read by their key. */
export const MEDIA_API_PATH = '/api/v1/media/raw/';
/** Where any file of a workspace is looked at by its key. */
export const PREVIEW_PATH = '/api/v1/preview/';

/** Under these the app and the service serve a workspace's file by its key. */
export const OWN_FILE_URL_PREFIXES = [MEDIA_API_PATH, PREVIEW_PATH, '/api/v1/files/', '/app/'] as const;

/** The address relative to the page, for a file of the page's own workspace; any other address as it is. */
export function portableMediaUrl(source: string, pageAddress: string | null | undefined): string {
  if (!source || !pageAddress) return source && canonicalMediaApiRef(source);
  const ref = canonicalMediaApiRef(source);
  if (/^\s*(?:data:|blob:|#)/i.test(ref) || !URL.canParse(ref, pageAddress)) return ref;
  const page = new URL(pageAddress);
  const target = new URL(ref, pageAddress);
  const isOurs =
    target.origin === page.origin || (/^https?:$/.test(target.protocol) && isLoopback(target.hostname));
  const prefix = OWN_FILE_URL_PREFIXES.find((path) => target.pathname.startsWith(path));
  if (!page.pathname.startsWith(PREVIEW_PATH) || !isOurs || !prefix || target.search || target.hash) return ref;
  const pageKey = keyFromPath(page.pathname.slice(PREVIEW_PATH.length));
  const assetKey = keyFromPath(target.pathname.slice(prefix.length));
  if (!pageKey || !assetKey || pageKey.length < 2 || assetKey.length < 2) return ref;
  // An address of the app stays in the page's workspace.
  if (prefix === '/app/') assetKey[0] = pageKey[0]!;
  if (assetKey.some((segment) => segment.startsWith('.'))) return ref;
  const relative = relativePath(pageKey, assetKey);
  return relative ? relative.map((part) => (part === '..' ? part : encodeURIComponent(part))).join('/') : ref;
}

/** The other way: the whole address of a file that the page names by a relative one. Any other address as it is. */
export function wholeMediaUrl(source: string, pageAddress: string): string {
  if (/^\s*(?:data:|blob:|#)/i.test(source) || !URL.canParse(source, pageAddress)) return source;
  const whole = new URL(source, pageAddress).href;
  return portableMediaUrl(whole, pageAddress) === whole ? source : whole;
}

/** The way from a page to a file, both given by their keys; null when they are in different workspaces. */
export function pageRelativeUrl(pageKey: string, assetKey: string): string | null {
  return relativePath(segmentsOf(pageKey), segmentsOf(assetKey))?.join('/') ?? null;
}

/** The segments of an address path, decoded; null when one of them could lead anywhere else. */
export function keyFromPath(path: string): string[] | null {
  const segments = segmentsOf(path).map((segment) => decoded(segment));
  return segments.length && segments.every((segment) => segment !== null && isPlain(segment))
    ? (segments as string[])
    : null;
}

/** The key of the file that a reference in the page names; null for a reference that leads out of the workspace. */
export function resolvePageRef(pageKey: string, reference: string): string | null {
  const [ref = ''] = String(reference ?? '')
    .trim()
    .split(/[?#]/, 1);
  if (!ref || ref.startsWith('/') || /[\\\0]/.test(ref) || /^[a-z][a-z0-9+.-]*:/i.test(ref)) return null;
  const key = segmentsOf(pageKey).slice(0, -1);
  if (!key.length) return null;
  for (const part of segmentsOf(ref)) {
    if (part === '.') continue;
    if (part === '..') {
      if (key.length === 1) return null;
      key.pop();
      continue;
    }
    const name = decoded(part) ?? part;
    if (!isPlain(name)) return null;
    key.push(name);
  }
  return key.length > 1 ? key.join('/') : null;
}

/** Roots the references to the media route that were written relative to the page, where they lead nowhere. */
export function normalizeMediaApiRefs(page: unknown): { html: string; fixed: number } {
  const html = String(page ?? '');
  if (!html.includes('api/v1/media/raw/')) return { html, fixed: 0 };
  let fixed = 0;
  const root = (_: string, before: string) => {
    fixed++;
    return before + MEDIA_API_PATH;
  };
  const rooted = html
    .replace(AFTER_OPENING, root)
    .replace(SRCSET, (attribute) => attribute.replace(AFTER_COMMA, root));
  return { html: fixed ? rooted : html, fixed };
}

/** The media route without its leading "/", perhaps after steps up: "../api/v1/media/raw/". */
const RELATIVE_ROUTE = '(?:\\.{1,2}/)*api/v1/media/raw/';
/** Right after the opening of an attribute's value or of a style's address. */
const AFTER_OPENING = new RegExp(`((?:=|\\burl\\()\\s*(?:["']\\s*)?)${RELATIVE_ROUTE}`, 'gi');
const SRCSET = /\ssrcset\s*=\s*(?:"[^"]*"|'[^']*')/gi;
const AFTER_COMMA = new RegExp(`(,\\s*)${RELATIVE_ROUTE}`, 'gi');

const RELATIVE_REF = new RegExp(`^\\s*${RELATIVE_ROUTE}`, 'i');

/** A reference to the media route is always written from the root. */
function canonicalMediaApiRef(source: string): string {
  return source.replace(RELATIVE_REF, MEDIA_API_PATH);
}

function relativePath(page: string[], asset: string[]): string[] | null {
  const folders = page.slice(0, -1);
  if (!page.length || !asset.length || page[0] !== asset[0]) return null;
  let common = 0;
  while (common < Math.min(folders.length, asset.length - 1) && folders[common] === asset[common]) common++;
  return [...folders.slice(common).map(() => '..'), ...asset.slice(common)];
}

function segmentsOf(path: string): string[] {
  return path.split('/').filter(Boolean);
}

function isPlain(segment: string): boolean {
  return segment !== '.' && segment !== '..' && !/[/\\\0]/.test(segment);
}

function decoded(segment: string): string | null {
  try {
    return decodeURIComponent(segment);
  } catch {
    return null;
  }
}

function isLoopback(host: string): boolean {
  return /^(?:(?:.+\.)?localhost|127(?:\.\d+){3}|\[::1\])$/i.test(host);
}
