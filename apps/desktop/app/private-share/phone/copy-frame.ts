// A page of a private copy as its frame shows it. The page is a stranger's: no script of it runs, nothing is fetched for it
// but the program's own styles, and it leads nowhere. Its pictures and styles come out of the package.

import { bytesToB64 } from '#shared/crypto/base64.ts';
import { normalizeRel, resolvePackageUrls, rewriteAddresses } from '#shared/crypto/share/package-addresses.ts';
import { isExternal } from '#shared/crypto/share/page-references.ts';
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import { elementIdOf, idsIn } from '#shared/page/dom/id-marks.ts';
import { decoded } from '#shared/text/decoded.ts';
import { oneLine } from '#shared/text/one-line.ts';

/** What the frame may do: be reached from here, and nothing by itself. */
export const FRAME_SANDBOX = 'allow-same-origin';

export interface PickedElement {
  id: string;
  text: string;
  /** Its tag. */
  label: string;
}

export interface FramedPage {
  html: string;
  /** Gives back the memory of its pictures. */
  release(): void;
}

export function framedPage(files: ReadonlyMap<string, Uint8Array>, page: string): FramedPage {
  const addresses = new Map<string, string | null>();

  function addressOf(path: string): string | null {
    const known = addresses.get(path);
    if (known !== undefined) return known;
    const bytes = files.get(path);
    // Styles that name each other in a circle end here.
    addresses.set(path, null);
    if (!bytes || isHtmlName(path)) return null;
    const type = mimeOf(path);
    const content = type === 'text/css' ? resolved(new TextDecoder().decode(bytes), path) : bytes.slice();
    // An SVG opened by its own address would run its scripts as the program's.
    const address =
      type === 'image/svg+xml'
        ? `data:${type};base64,${bytesToB64(bytes)}`
        : URL.createObjectURL(new Blob([content], { type }));
    addresses.set(path, address);
    return address;
  }

  function resolved(text: string, from: string): string {
    const folder = from.slice(0, from.lastIndexOf('/') + 1);
    return rewriteAddresses(resolvePackageUrls(text, addressOf), (written) => {
      const [path = ''] = written.trim().replaceAll('&amp;', '&').split(/[?#]/, 1);
      if (!path || isExternal(path)) return null;
      for (const candidate of [path, decoded(path)]) {
        const rel = normalizeRel(folder + candidate);
        const address = rel && addressOf(rel);
        if (address) return address;
      }
      return null;
    });
  }

  const html = new TextDecoder().decode(files.get(page));
  return {
    html: harmless(resolved(html, page)),
    release() {
      for (const address of addresses.values()) if (address?.startsWith('blob:')) URL.revokeObjectURL(address);
    },
  };
}

export function mimeOf(path: string): string {
  const name = leafOf(path);
  const dot = name.lastIndexOf('.');
  const extension = dot < 0 ? '' : name.slice(dot + 1).toLowerCase();
  return Object.hasOwn(MIME, extension) ? MIME[extension]! : 'application/octet-stream';
}

const MIME: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  svg: 'image/svg+xml',
  avif: 'image/avif',
  css: 'text/css',
  mp4: 'video/mp4',
  mp3: 'audio/mpeg',
  woff2: 'font/woff2',
  pdf: 'application/pdf',
};

const PICKED = 'data-lx-picked';
const PICKED_STYLE = `[${PICKED}]{outline:2px solid #1c2321;outline-offset:3px;border-radius:4px}`;
const PICKED_TEXT_MAX = 300;

/** A tap picks what it lands on, and does nothing else. `onPick` hears null for a tap beside everything. */
export function listenForPicks(page: Document, onPick: (picked: PickedElement | null) => void): void {
  const style = page.createElement('style');
  style.textContent = PICKED_STYLE;
  page.head.append(style);
  page.addEventListener(
    'click',
    (event) => {
      event.preventDefault();
      let at = event.target as Node | null;
      while (at && at !== page.body && !idOf(at)) at = at.parentNode;
      clearPicks(page);
      const id = at === page.body ? null : idOf(at);
      if (!id) return onPick(null);
      const element = at as Element;
      element.setAttribute(PICKED, '');
      const text = oneLine(element.textContent ?? '').slice(0, PICKED_TEXT_MAX);
      onPick({ id, text, label: element.localName.toLowerCase() });
    },
    true,
  );
  page.addEventListener('submit', (event) => event.preventDefault(), true);
}

export function clearPicks(page: Document): void {
  for (const element of page.querySelectorAll(`[${PICKED}]`)) element.removeAttribute(PICKED);
}

/** An element of another window is no instance of this one's classes. */
function idOf(node: Node | null): string | null {
  return node?.nodeType === Node.ELEMENT_NODE ? elementIdOf(node as Element) : null;
}

/** What could run, load or lead somewhere. Templates would hide it until the frame reads the page. */
const NOT_SHOWN =
  'script, noscript, template, iframe, frame, object, embed, base, meta[http-equiv], link:not([rel~="stylesheet" i])';

function harmless(html: string): string {
  const page = new DOMParser().parseFromString(html, 'text/html');
  // A page that was never edited names no parts. These are the names that they get on its owner's computer.
  if (!idsIn(page).size) ensureElementIds(page);
  for (const element of page.querySelectorAll(NOT_SHOWN)) element.remove();
  // Other words beside "stylesheet" make the browser call on servers.
  for (const link of page.querySelectorAll('link')) link.setAttribute('rel', 'stylesheet');
  for (const link of page.querySelectorAll('a, area')) {
    link.removeAttribute('xlink:href');
    if (link.hasAttribute('href')) link.setAttribute('href', '#');
  }
  for (const field of page.querySelectorAll('input, textarea')) field.setAttribute('readonly', '');
  const typefaces = page.createElement('link');
  typefaces.rel = 'stylesheet';
  typefaces.href = '/static/fonts.css';
  const policy = page.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  policy.content = framePolicy();
  page.head.prepend(policy, typefaces);
  return `<!doctype html>${page.documentElement.outerHTML}`;
}

function framePolicy(): string {
  const own = `${location.origin}/static/`;
  return [
    "default-src 'none'",
    `style-src 'unsafe-inline' blob: ${own}`,
    `font-src blob: data: ${own}`,
    `img-src blob: data: ${own}`,
    'media-src blob: data:',
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');
}

const SMALLEST = 0.75;

/** A page that was laid out for paper is made smaller, but stays readable. */
export function fitToWidth(page: Document): void {
  const { documentElement: root } = page;
  const scale = root.clientWidth / root.scrollWidth;
  if (scale < 0.98) root.style.zoom = String(Math.max(SMALLEST, scale));
}
