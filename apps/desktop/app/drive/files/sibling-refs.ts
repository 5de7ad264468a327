// What a page refers to by a relative address: files that lie beside it in its folder, or below.

import { bareAttributes } from '#shared/page/bare-attributes.ts';

/** The references in the order in which they are found, each once, without the page itself. */
export function findLocalSiblingRefs(html: string, selfName: string): string[] {
  const found = new Map<string, string>();
  for (const candidate of candidatesIn(html)) {
    const path = isLocalRef(candidate) ? pathPart(candidate) : '';
    const key = path.toLowerCase();
    if (path && key !== selfName.toLowerCase() && !found.has(key)) found.set(key, path);
  }
  return [...found.values()];
}

/** Is a reference the relative address of a file? */
export function isLocalRef(ref: string): boolean {
  const address = ref.trim();
  return address !== '' && !/^(?:[#?/]|[a-z][a-z0-9+.-]*:|\{\{)/i.test(address) && !address.includes('${');
}

/** The attributes that load or link a file. */
const ATTR_RE = /\s(?:src|href|xlink:href|poster|data|background)\s*=\s*(?:"([^"]*)"|'([^']*)')/gi;
const SRCSET_RE = /\s(?:image)?srcset\s*=\s*(?:"([^"]*)"|'([^']*)')/gi;
/** The same without quotes around their values. */
const BARE = new Set(['src', 'href', 'xlink:href', 'poster', 'data', 'background']);
const BARE_SRCSET = new Set(['srcset', 'imagesrcset']);
/** In a style attribute, the quotes around an address are written as references. */
const CSS_URL_RE =
  /\burl\(\s*(?:"([^"]*)"|'([^']*)'|&quot;([^&\n]*(?:&(?!quot;)[^&\n]*)*)&quot;|([^"'()\s]+))\s*\)/gi;
const CSS_IMPORT_RE = /@import\s*(?:"([^"\n]*)"|'([^'\n]*)')/gi;
/** With its size, if it has one: its comma is no border between pictures. */
const INLINE_DATA = /data:\S+(?:\s+[\d.]+[wx])?/gi;

function* candidatesIn(html: string): Generator<string> {
  yield* valuesOf(html, ATTR_RE);
  for (const { value } of bareAttributes(html, BARE)) yield value;
  const bare = bareAttributes(html, BARE_SRCSET).map(({ value }) => value);
  for (const value of [...valuesOf(html, SRCSET_RE), ...bare]) {
    for (const piece of value.replace(INLINE_DATA, '').split(',')) yield piece.trim().split(/\s/)[0]!;
  }
  yield* valuesOf(html, CSS_URL_RE);
  yield* valuesOf(html, CSS_IMPORT_RE);
}

function* valuesOf(html: string, pattern: RegExp): Generator<string> {
  for (const [, ...groups] of html.matchAll(pattern)) yield groups.find((group) => group !== undefined) ?? '';
}

/** Without query and fragment. */
function pathPart(ref: string): string {
  return ref.trim().replace(/[?#].*$/s, '');
}
