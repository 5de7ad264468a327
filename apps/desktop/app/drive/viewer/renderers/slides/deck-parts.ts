// The markup of a deck's parts, and the ways from one part to another. Elements are named without their prefixes.
import { isOutsideAddress } from '#shared/files/outside-address.ts';
import { textOf } from '../../read-file.ts';
import type { PackageParts } from '../office/unpack.ts';

export type Found = Element | undefined;

export interface DeckPart {
  root: Element;
  /** Other parts of the same file. */
  links: { id: string; type: string; path: string }[];
  /** Addresses outside of it, by the ids of links. */
  addresses: ReadonlyMap<string, string>;
}

/** Each part is read once. One that is missing or damaged is undefined. */
export function partReader(parts: PackageParts): (path: string | undefined) => DeckPart | undefined {
  const markupAt = (path: string): Found => {
    if (!Object.hasOwn(parts, path)) return undefined;
    const markup = new DOMParser().parseFromString(textOf({ bytes: parts[path]!, isCut: false }), 'text/xml');
    return markup.querySelector('parsererror') ? undefined : inPlainForm(markup.documentElement);
  };
  const read = (path: string): DeckPart | undefined => {
    const root = markupAt(path);
    const relations = all(markupAt(path.replace(/[^/]*$/, '_rels/$&.rels')), 'Relationship');
    const isOutside = (link: Element) => attribute(link, 'TargetMode') === 'External';
    const addresses = new Map(
      relations
        .filter(isOutside)
        .map((link) => [attribute(link, 'Id') ?? '', attribute(link, 'Target') ?? ''] as const)
        .filter(([, address]) => isOutsideAddress(address)),
    );
    const links = relations
      .filter((link) => !isOutside(link))
      .map((link) => ({
        id: attribute(link, 'Id') ?? '',
        type: attribute(link, 'Type')?.split('/').at(-1) ?? '',
        path: resolved(attribute(link, 'Target') ?? '', path),
      }));
    return root && { root, links, addresses };
  };
  const known = new Map<string, DeckPart | undefined>();
  return (path = '') => {
    if (!known.has(path)) known.set(path, read(path));
    return known.get(path);
  };
}

/**
 * What stands there in two forms, such as a picture as PDF and as PNG, keeps the one that every program can show. Some files only have
 * the newer one.
 */
function inPlainForm(root: Element): Element {
  for (const both of [...root.getElementsByTagNameNS('*', 'AlternateContent')]) {
    const plain = all(one(both, 'Fallback'));
    both.replaceWith(...(plain.length ? plain : all(one(both, 'Choice'))));
  }
  return root;
}

export function linkedByType(part: DeckPart | undefined, type: string): string | undefined {
  return part?.links.find((link) => link.type === type)?.path;
}

/** The part that an element names in its `r:id` or `r:embed`. */
export function linkedFrom(part: DeckPart, element: Found): string | undefined {
  const id = linkIn(element);
  return part.links.find((link) => link.id === id)?.path;
}

/** Where a press on it leads: to the web, into a letter or to a telephone. */
export function addressFrom(part: DeckPart | undefined, element: Found): string | undefined {
  return part?.addresses.get(linkIn(one(element, 'hlinkClick')) ?? '');
}

function linkIn(element: Found): string | undefined {
  return [...(element?.attributes ?? [])].find(
    ({ localName, namespaceURI }) => namespaceURI && (localName === 'id' || localName === 'embed'),
  )?.value;
}

/** The first element along a path of children: "spPr/xfrm". A step may offer several names: "a|b". */
export function one(from: Found, path: string): Found {
  let found = from;
  for (const step of path.split('/')) {
    const names = step.split('|');
    let next = found?.firstElementChild;
    while (next && !names.includes(next.localName)) next = next.nextElementSibling;
    found = next ?? undefined;
  }
  return found;
}

/** The children of that name, or all. */
export function all(from: Found, name?: string): Element[] {
  return [...(from?.children ?? [])].filter((child) => !name || child.localName === name);
}

/** In a chain of elements that inherit from each other, the nearest comes first and has the say. */
export function nearest(chain: readonly Found[], path: string): Found {
  for (const element of chain) {
    const found = one(element, path);
    if (found) return found;
  }
  return undefined;
}

export function attribute(from: Found | readonly Found[], name: string): string | undefined {
  const chain = Array.isArray(from) ? (from as Found[]) : [from as Found];
  return chain.find((element) => element?.hasAttribute(name))?.getAttribute(name) ?? undefined;
}

export function figure(from: Found | readonly Found[], name: string, otherwise = 0): number {
  const value = Number(attribute(from, name));
  return Number.isFinite(value) ? value : otherwise;
}

export function isOn(from: Found | readonly Found[], name: string): boolean {
  return ['1', 'true'].includes(attribute(from, name) ?? '');
}

/** A length of the file in pixels. */
export function pixels(from: Found | readonly Found[], name: string, otherwise = 0): number {
  return figure(from, name, otherwise) / UNITS_PER_PIXEL;
}

/** The file counts shares in hundred-thousandths. */
export function share(from: Found, name: string, otherwise = 0): number {
  return figure(from, name, otherwise * 100_000) / 100_000;
}

/** The file counts angles in sixty-thousandths of a degree. */
export function degrees(from: Found, name: string): number {
  return figure(from, name) / 60_000;
}

const UNITS_PER_PIXEL = 9525;

function resolved(target: string, from: string): string {
  const segments = target.startsWith('/') ? [] : from.split('/').slice(0, -1);
  for (const segment of target.split('/')) {
    if (segment === '..') segments.pop();
    else if (segment && segment !== '.') segments.push(segment);
  }
  return segments.join('/');
}
