// A page names pictures by the workspace's own addresses, which mean nothing on another computer. On the way they are
// written as `lxcopy:` and the file's place in the package; where the copy lands, they become addresses again.
//
// Nothing fails here, and what need not change comes back character for character.
import { LOCAL_WORKSPACE_SLUG } from '#shared/files/local-key.ts';
import { bareAttributes, rewriteBareAttributes } from '#shared/page/bare-attributes.ts';
import { MEDIA_API_PATH } from '#shared/page/media-references.ts';

export const LXCOPY_SCHEME = 'lxcopy:';

/** The file of a workspace that an address names, relative to the workspace; else null. Without `slug` it is the one on this computer. */
export function mediaUrlToRel(address: string, slug = LOCAL_WORKSPACE_SLUG): string | null {
  const url = address.trim();
  const start = url.indexOf(MEDIA_API_PATH);
  if (start < 0 || (start > 0 && !/^[a-z]+:\/\/[^/]+$/i.test(url.slice(0, start)))) return null;
  const [path = ''] = url.slice(start + MEDIA_API_PATH.length).split(/[?#]/, 1);
  const [workspace, ...segments] = path.split('/').map(decoded);
  if (workspace !== slug || !segments.length) return null;
  return segments.every((segment) => segment && segment !== '.' && segment !== '..')
    ? segments.join('/')
    : null;
}

export function rewriteMediaUrls(html: string, newAddress: (rel: string) => string | null): string {
  return rewriteAddresses(html, (written) => {
    const rel = mediaUrlToRel(written.replaceAll('&amp;', '&'));
    return rel === null ? null : newAddress(rel);
  });
}

/** `root` is the shared folder, empty for the workspace; `carried` says where files from outside it travel. */
export function toPackageHtml(html: string, root: string, carried: ReadonlyMap<string, string>): string {
  return rewriteMediaUrls(html, (rel) => {
    const inside = !root ? rel : rel.startsWith(`${root}/`) ? rel.slice(root.length + 1) : carried.get(rel);
    return inside === undefined ? null : LXCOPY_SCHEME + inside;
  });
}

/**
 * `resolve` gives the address of a file of the package, or null for one that has none. Where it gives addresses to files
 * that are missing, too, `isThere` tells which are in the package: only then is it known how a name was written.
 */
export function resolvePackageUrls(
  html: string,
  resolve: (packagePath: string) => string | null,
  isThere: (packagePath: string) => boolean = () => true,
): string {
  return rewriteAddresses(html, (written) => {
    if (!written.startsWith(LXCOPY_SCHEME)) return null;
    const [path = ''] = written.slice(LXCOPY_SCHEME.length).split(/[?#]/, 1);
    const readings = [path, decoded(path)].flatMap((reading) => normalizeRel(reading ?? '') ?? []);
    for (const rel of readings) {
      const address = isThere(rel) ? resolve(rel) : null;
      if (address !== null) return address;
    }
    const [missing] = readings.slice(-1);
    return missing === undefined ? null : resolve(missing);
  });
}

/** A free place for a file from outside the shared folder; it is taken from then on, also where "A.png" is the same name as "a.png". */
export function carriedPath(rel: string, taken: Set<string>): string {
  const name = rel.slice(rel.lastIndexOf('/') + 1) || 'file';
  const dot = name.lastIndexOf('.');
  const [stem, extension] = dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, ''];
  let path = `${INCLUDED}/${name}`;
  const isTaken = () => taken.has(path) || taken.has(path.toLowerCase());
  for (let number = 2; isTaken(); number++) path = `${INCLUDED}/${stem} (${number})${extension}`;
  taken.add(path).add(path.toLowerCase());
  return path;
}

/** The addresses in a page as written: attributes, then `srcset`s, then styles, then where it leads by itself, then what an explainer plays. */
export function addressesIn(html: string): { address: string; attribute: string }[] {
  const found: { address: string; attribute: string }[] = [];
  for (const [, name = '', double, single] of html.matchAll(ATTR_URL)) {
    found.push({ address: double ?? single ?? '', attribute: name });
  }
  for (const { name, value } of bareAttributes(html, BARE)) {
    const addresses = isSrcset(name) ? candidatesOf(value).map(({ url }) => url) : [value];
    const attribute = isSrcset(name) ? 'src' : name;
    found.push(...addresses.map((address) => ({ address, attribute })));
  }
  for (const [, double, single] of html.matchAll(SRCSET)) {
    for (const { url } of candidatesOf(double ?? single ?? '')) found.push({ address: url, attribute: 'src' });
  }
  for (const [, ...values] of html.matchAll(CSS_URL)) {
    found.push({ address: values.slice(0, 4).find((value) => value !== undefined) ?? '', attribute: 'src' });
  }
  for (const [, , double, single] of html.matchAll(CSS_IMPORT))
    found.push({ address: double ?? single ?? '', attribute: 'src' });
  for (const [, , address = ''] of html.matchAll(REFRESH)) found.push({ address, attribute: 'href' });
  for (const [, , record = ''] of html.matchAll(EXPLAINER)) {
    for (const [, , address = ''] of record.matchAll(PLAYED_ADDRESS)) found.push({ address, attribute: 'src' });
  }
  return found;
}

/** Without "." and ".."; null for a path that leads out or names nothing. */
export function normalizeRel(path: string): string | null {
  const segments: string[] = [];
  for (const segment of path.split('/')) {
    if (!segment || segment === '.') continue;
    if (segment !== '..') segments.push(segment);
    else if (segments.pop() === undefined) return null;
  }
  return segments.join('/') || null;
}

const INCLUDED = '_included';
const NAMES =
  'data-veska-rune-redirect|data-lx-doc-cover-src|data-href|data-src|data-poster|xlink:href|href|src|poster|background|formaction|action';
/** In a script, "data" is any word. */
const OBJECT_DATA = '(?<=<object\\s[^<>]{0,500})data';
const ATTR_URL = new RegExp(`(?<![\\w:-])(${NAMES}|${OBJECT_DATA})\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'gi');
/** Those that may have no quotes. */
const BARE = new Set([...NAMES.split('|'), 'srcset']);
const isSrcset = (name: string): boolean => name.toLowerCase() === 'srcset';
const SRCSET = /(?<![\w:-])srcset\s*=\s*(?:"([^"]*)"|'([^']*)')/gi;
/** In a `style` attribute the quotes are written as entities. */
const CSS_URL =
  /url\(\s*(?:"([^"\n]*)"|'([^'\n]*)'|&quot;((?:(?!&quot;)[^"\n])*)&quot;|([^\s"'()&][^\s"'()]*))\s*\)/gi;

const CSS_IMPORT = /(@import\s*)(?:"([^"\n]*)"|'([^'\n]*)')/gi;
/** A start page leads on by itself: `<meta http-equiv="refresh" content="0; URL=de/index.html">`. */
const REFRESH =
  /(<meta\s(?=[^<>]*\bhttp-equiv\s*=\s*["']?refresh\b)[^<>]*?\bcontent\s*=\s*["']\s*[\d.]+\s*[;,]\s*url\s*=\s*["']?)([^"'<>]*)/gi;

/** An explainer names what it says and plays only in its record, where "<" is written as an escape. */
const EXPLAINER = /(<script type="application\/json" data-lxm-data(?:="")?>)([^<]*)/g;
/** In that record, which may be indented: what stands before an address, and the address. */
export const PLAYED_ADDRESS = /("(?:src|poster|heights|texture)"\s*:\s*")([^"\\]*)/g;

/** `change` answers the new address, or null to leave one as it is. */
export function rewriteAddresses(
  html: string,
  change: (written: string, attribute: string) => string | null,
): string {
  const withQuotes = html
    .replace(ATTR_URL, (whole, name: string, double?: string, single?: string) => {
      const next = change(double ?? single ?? '', name);
      if (next === null) return whole;
      const quote = double === undefined ? "'" : '"';
      return `${name}=${quote}${encodedAll(next, quote === '"' ? /"/g : /'/g)}${quote}`;
    })
    .replace(SRCSET, (whole, double?: string, single?: string) => {
      const next = changedSrcset(double ?? single ?? '', change);
      const quote = double === undefined ? "'" : '"';
      return next === null ? whole : `srcset=${quote}${next}${quote}`;
    })
    .replace(CSS_URL, (whole, double?: string, single?: string, entity?: string, bare?: string) => {
      const next = change(double ?? single ?? entity ?? bare ?? '', 'src');
      if (next === null) return whole;
      const quote =
        double !== undefined ? '"' : single !== undefined ? "'" : entity !== undefined ? '&quot;' : '';
      return `url(${quote}${encodedAll(next, quote ? /["'\\\n]/g : /[\s"'()\\]/g)}${quote})`;
    })
    .replace(CSS_IMPORT, (whole, start: string, double?: string, single?: string) => {
      const next = change(double ?? single ?? '', 'src');
      const quote = double === undefined ? "'" : '"';
      return next === null ? whole : start + quote + encodedAll(next, /["'\\\n]/g) + quote;
    })
    .replace(REFRESH, (whole, start: string, written: string) => {
      const next = change(written, 'href');
      return next === null ? whole : start + encodedAll(next, /[\s"'<>]/g);
    })
    .replace(EXPLAINER, (_, script: string, record: string) => {
      const changed = record.replace(PLAYED_ADDRESS, (whole, name: string, written: string) => {
        const next = change(written, 'src');
        return next === null ? whole : name + encodedAll(next, /["\\<\n]/g);
      });
      return script + changed;
    });
  // Last: with their quotes, they would be taken for others and changed again.
  return rewriteBareAttributes(withQuotes, BARE, (value, name) => {
    if (isSrcset(name)) return changedSrcset(value, change);
    const next = change(value, name);
    return next && encodedAll(next, /"/g);
  });
}

/** Null where it stays as it is. */
function changedSrcset(
  srcset: string,
  change: (written: string, attribute: string) => string | null,
): string | null {
  let isChanged = false;
  const candidates = candidatesOf(srcset).map(({ url, descriptors }) => {
    const next = change(url, 'src');
    if (next !== null) isChanged = true;
    const address = next === null ? url : encodedAll(next, /[\s"']|,$/g);
    return [address, ...descriptors].join(' ');
  });
  return isChanged ? candidates.join(', ') : null;
}

/** As browsers read it: an address may hold commas, and ends at white space or at a comma before it. */
function candidatesOf(srcset: string): { url: string; descriptors: string[] }[] {
  const found: { url: string; descriptors: string[] }[] = [];
  let at = 0;
  const take = (pattern: RegExp): string => {
    pattern.lastIndex = at;
    const [text = ''] = pattern.exec(srcset) ?? [];
    at += text.length;
    return text;
  };
  for (;;) {
    take(BETWEEN);
    const word = take(WORD);
    if (!word) return found;
    let end = word.length;
    while (word[end - 1] === ',') end--;
    const descriptors = end === word.length ? take(DESCRIPTORS) : '';
    found.push({ url: word.slice(0, end), descriptors: descriptors.split(/\s+/).filter(Boolean) });
  }
}

const BETWEEN = /[\s,]*/y;
const WORD = /\S*/y;
const DESCRIPTORS = /[^,]*/y;

/** Only what would end the address at its place is encoded. A package path is written as it is, until it has to be. */
function encodedAll(address: string, breaking: RegExp): string {
  const isPath = address.startsWith(LXCOPY_SCHEME);
  if (address.search(breaking) < 0 && !(isPath && address.includes('#'))) return address;
  return (isPath ? address.replace(/[%#]/g, percent) : address).replace(breaking, percent);
}

function percent(character: string): string {
  const bytes = Array.from(new TextEncoder().encode(character), (byte) => byte.toString(16).padStart(2, '0'));
  return bytes.map((byte) => `%${byte.toUpperCase()}`).join('');
}

function decoded(text: string): string | null {
  try {
    return decodeURIComponent(text);
  } catch {
    return null;
  }
}
