// The parts of a Word file: an archive of XML documents that point to each other by relationships.
import { type Element, isTag, isText, type ParentNode } from 'domhandler';
import { unzipSync } from 'fflate';
import { parseDocument } from 'htmlparser2';

export interface DocxArchive {
  /** The document of a part, or null when the file has none of that name. */
  xml(path: string): ParentNode | null;
  bytes(path: string): Uint8Array | undefined;
  /** What the main document points to, by relationship id. */
  links: ReadonlyMap<string, DocxLink>;
}

export interface DocxLink {
  /** A path in the archive, or an address outside of it. */
  target: string;
  isOutside: boolean;
}

/** More can't be a document that somebody wrote. */
const MOST_UNPACKED = 500 * 2 ** 20;

export function openDocx(file: Uint8Array): DocxArchive {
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
  const links = new Map<string, DocxLink>();
  for (const link of childrenOf(first(xml('word/_rels/document.xml.rels'), 'Relationships'), 'Relationship')) {
    const { Id, Target = '', TargetMode } = link.attribs;
    const isOutside = TargetMode === 'External';
    if (Id) links.set(Id, { isOutside, target: isOutside ? Target : partPath(Target) });
  }
  return { xml, links, bytes: (path) => parts[path] };
}

function partPath(target: string): string {
  return target.startsWith('/') ? target.slice(1) : `word/${target}`.replace(/\/[^/]+\/\.\.(?=\/)/g, '');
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

/** A switch such as `w:b`: on when it is there, unless it says otherwise. */
export function isOn(el: Element | undefined): boolean | undefined {
  return el && !['0', 'false', 'off', 'none'].includes(attr(el, 'val') ?? '');
}
