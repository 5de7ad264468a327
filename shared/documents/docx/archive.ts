// The parts of a Word file: an archive of XML documents that point to each other by relationships.
import { type Element, isTag, isText, type ParentNode } from 'domhandler';
import { unzipSync } from 'fflate';
import { parseDocument } from 'htmlparser2';
import { isLockedOfficeFile } from '../../files/locked-office.ts';

export interface DocxArchive {
  /** The main document, or the part of that kind that it points to: "styles", "footnotes". */
  main(kind?: string): DocxPart;
  part(path: string): DocxPart;
  bytes(path: string): Uint8Array | undefined;
}

export interface DocxPart {
  /** Null when the file hasn't got this part. */
  xml: ParentNode | null;
  /** What it points to, by relationship id. Each part has a list of its own, in which the ids begin anew. */
  links: ReadonlyMap<string, DocxLink>;
}

export interface DocxLink {
  /** The last word of its type: "image", "header". */
  kind: string;
  /** A path in the archive, or an address outside of it. */
  target: string;
  isOutside: boolean;
}

/** More can't be a document that somebody wrote. */
const MOST_UNPACKED = 500 * 2 ** 20;

/** The file has a password. */
export class LockedDocx extends Error {
  override name = 'LockedDocx';
}

export function openDocx(file: Uint8Array): DocxArchive {
  if (isLockedOfficeFile(file)) throw new LockedDocx();
  let claimed = 0;
  const parts = unzipSync(file, {
    filter({ originalSize }) {
      claimed += originalSize;
      if (claimed > MOST_UNPACKED) throw new Error('the archive unpacks to more than a document can hold');
      return true;
    },
  });
  const xml = (path: string) => {
    const part = parts[path];
    return part ? parseDocument(new TextDecoder().decode(part), { xmlMode: true }) : null;
  };
  const read = new Map<string, DocxPart>();
  const part = (path: string): DocxPart => {
    const known = read.get(path) ?? { xml: xml(path), links: linksOf(path, xml) };
    read.set(path, known);
    return known;
  };
  // Some programs give the document another name, and say so here.
  const document = pathOf(linksOf('', xml), 'officeDocument') ?? 'word/document.xml';
  const main = part(document);
  return {
    main: (kind) => (kind ? part(pathOf(main.links, kind) ?? `word/${kind}.xml`) : main),
    part,
    bytes: (path) => parts[path],
  };
}

function pathOf(links: DocxPart['links'], kind: string): string | undefined {
  return [...links.values()].find((link) => link.kind === kind && !link.isOutside)?.target;
}

/** The links of a part, or with an empty path those of the whole file. */
function linksOf(path: string, xml: (path: string) => ParentNode | null): Map<string, DocxLink> {
  const folder = path.slice(0, path.lastIndexOf('/') + 1);
  const list = xml(`${folder}_rels/${path.slice(folder.length)}.rels`);
  const links = new Map<string, DocxLink>();
  for (const link of childrenOf(first(list, 'Relationships'), 'Relationship')) {
    const { Id, Type = '', Target = '', TargetMode } = link.attribs;
    const isOutside = TargetMode === 'External';
    const kind = Type.slice(Type.lastIndexOf('/') + 1);
    if (Id) links.set(Id, { kind, isOutside, target: isOutside ? Target : partPath(folder, Target) });
  }
  return links;
}

function partPath(folder: string, target: string): string {
  if (target.startsWith('/')) return target.slice(1);
  const path: string[] = [];
  for (const name of `${folder}${target}`.split('/')) {
    if (name === '..') path.pop();
    else if (name !== '.') path.push(name);
  }
  return path.join('/');
}

/** Names are told without their prefix: "p" for a `w:p`. */
export function nameOf(el: Element): string {
  return el.name.slice(el.name.indexOf(':') + 1);
}

export function childrenOf(parent: ParentNode | null | undefined, name?: string): Element[] {
  return (parent?.children ?? []).filter(
    (child): child is Element => isTag(child) && (name === undefined || nameOf(child) === name),
  );
}

/** The same, with what stands in content controls and other wrappers as if it stood there by itself. */
export function* unwrapped(parent: ParentNode | undefined): Generator<Element> {
  for (const child of childrenOf(parent)) {
    const name = nameOf(child);
    if (name === 'sdt') yield* unwrapped(first(child, 'sdtContent'));
    else if (name === 'customXml') yield* unwrapped(child);
    else yield child;
  }
}

export function first(parent: ParentNode | null | undefined, ...path: string[]): Element | undefined {
  const [name, ...rest] = path;
  for (const child of childrenOf(parent, name)) {
    const found = rest.length ? first(child, ...rest) : child;
    if (found) return found;
  }
  return undefined;
}

/** At any depth, in document order; what lies inside an element of a closed name is passed over. */
export function* within(parent: ParentNode, name: string, closed: readonly string[] = []): Generator<Element> {
  for (const child of childrenOf(parent)) {
    const own = nameOf(child);
    if (own === name) yield child;
    if (!closed.includes(own)) yield* within(child, name, closed);
  }
}

/** An attribute, whatever its prefix is. */
export function attr(el: Element | undefined, name: string): string | undefined {
  if (!el) return undefined;
  const key = Object.keys(el.attribs).find((own) => own.slice(own.indexOf(':') + 1) === name);
  return key === undefined ? undefined : el.attribs[key];
}

export function textOf(el: ParentNode): string {
  return el.children.map((node) => (isText(node) ? node.data : isTag(node) ? textOf(node) : '')).join('');
}

/** An attribute that says yes or no. */
export function isSet(el: Element | undefined, name: string): boolean {
  return /^(?:1|true|on)$/.test(attr(el, name) ?? '');
}

/** A switch such as `w:b`: on when it is there, unless it says otherwise. */
export function isOn(el: Element | undefined): boolean | undefined {
  return el && !['0', 'false', 'off', 'none'].includes(attr(el, 'val') ?? '');
}
