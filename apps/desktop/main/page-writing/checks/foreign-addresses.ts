// The addresses of other hosts that markup brings along: those from which it loads something or to which it sends, and those
// that its scripts name. A link that people follow is none of them. What a script puts together can't be seen here.
import type { Program } from 'acorn';
import { type AnyNode, childrenOf, isEl, parsePage, textOf, writtenAttrName } from '../source/page-tree.ts';
import { foreignHost } from './request-rules.ts';
import { moduleTree, scriptTree } from './script-syntax.ts';
import { walk } from './syntax-walk.ts';

export interface ForeignAddresses {
  loaded: Set<string>;
  scripts: Set<string>;
}

export function foreignAddresses(tree: AnyNode): ForeignAddresses {
  const found: ForeignAddresses = { loaded: new Set(), scripts: new Set() };
  const visit = (node: AnyNode): void => {
    if (isEl(node)) readElement(node, found);
    for (const child of childrenOf(node)) visit(child);
  };
  visit(tree);
  return found;
}

/**
 * Whether markup brings an address that neither the page nor the person has named. A script may only go on naming what a
 * script of the page names: with its own words behind it, any other address would do.
 */
export function bringsForeign(
  now: AnyNode,
  known: { markup?: string; tree?: AnyNode; words: string },
): boolean {
  const { loaded, scripts } = foreignAddresses(now);
  if (!loaded.size && !scripts.size) return false;
  const before = known.tree && foreignAddresses(known.tree);
  const isNamed = (address: string) => known.words.includes(address);
  return (
    [...scripts].some((address) => !before?.scripts.has(address) && !isNamed(address)) ||
    [...loaded].some(
      (address) => !before?.loaded.has(address) && !known.markup?.includes(address) && !isNamed(address),
    )
  );
}

/** Attributes that only say something, on any element. */
const SAID = /^(?:alt|title|cite|placeholder|value|label|summary|aria-[\w-]+|xmlns(?::\w+)?|id|class)$/;
const LINKS = new Set(['a', 'area']);

function readElement(element: Extract<AnyNode, { attribs: unknown }>, found: ForeignAddresses): void {
  const { name, attribs } = element;
  for (const [key, value] of Object.entries(attribs)) {
    const attribute = writtenAttrName(element, key).toLowerCase();
    const isLink = LINKS.has(name) && /^(?:xlink:)?href$/.test(attribute);
    if (/^on/.test(attribute) || /^[\s\0-\x1f]*javascript:/i.test(value))
      addAll(found.scripts, inScript(value));
    else if (attribute === 'style') addAll(found.loaded, inStyles(value));
    else if (attribute === 'srcdoc') addBoth(found, foreignAddresses(parsePage(value)));
    else if (!isLink && !SAID.test(attribute)) addAll(found.loaded, inAddress(value));
  }
  if (name === 'script') addAll(found.scripts, inScript(textOf(element)));
  if (name === 'style') addAll(found.loaded, inStyles(textOf(element)));
}

/** One address, or several as `srcset` has them. Browsers pass over line breaks in them, and take "\" for "/". */
function inAddress(value: string): string[] {
  const text = value.replace(/[\t\n\r]/g, '').trim();
  return addressesIn(/^data:/i.test(text) ? `${text} ${dataText(text)}` : text);
}

function inStyles(css: string): string[] {
  const plain = css
    .replace(/\/\*[\s\S]*?(?:\*\/|$)/g, '')
    .replace(/\\(?:([\da-f]{1,6})\s?|\n|(.))/gi, (_, code?: string, letter?: string) =>
      code ? String.fromCodePoint(Math.min(Number.parseInt(code, 16), 0x10ffff)) : (letter ?? ''),
    );
  return addressesIn(plain);
}

/** What stands in its strings. Where it can't be read as a script, it is data. */
function inScript(code: string): string[] {
  if (!code.includes('/')) return [];
  const tree: Program | null = scriptTree(code) ?? moduleTree(code);
  if (!tree) return addressesIn(code.replaceAll('\\/', '/'));
  const strings: string[] = [];
  walk(tree, (node) => {
    if (node.type === 'Literal' && typeof node.value === 'string') strings.push(node.value);
    if (node.type === 'TemplateElement') strings.push(node.value.cooked ?? node.value.raw);
  });
  return strings.flatMap((text) => addressesIn(text, /^[\\/]{2}(?=[\w-]+\.)/));
}

/** With a scheme anywhere, without one only where an address begins. */
function addressesIn(text: string, bare = /(?<![^\s,("'=])[\\/]{2}(?=[\w[])/): string[] {
  const pattern = new RegExp(`(?:(?:https?|wss?|ftp):|${bare.source})[^\\s"'\`()<>]*`, 'gi');
  return (text.match(pattern) ?? []).filter((address) => !NAMESPACE.test(address) && isForeign(address));
}

const NAMESPACE = /^http:\/\/www\.w3\.org\/(?:\d{4}\/(?:svg|xhtml|xlink|xmlns\/?)|1998\/Math\/MathML|XML\/)/;

function isForeign(address: string): boolean {
  const { href } = URL.parse(address, 'http://localhost/') ?? { href: '' };
  return foreignHost(href.replace(/^ftp:/, 'http:')) !== null;
}

/** What a page or a drawing says that is written as an address. */
function dataText(address: string): string {
  const [, isBase64, data = ''] = /^data:[^,]*?(;base64)?,([\s\S]*)$/i.exec(address) ?? [];
  if (!/^data:(?:text\/|[\w/.-]*xml|[\w/.-]*script)/i.test(address)) return '';
  try {
    return isBase64 ? Buffer.from(data, 'base64').toString() : decodeURIComponent(data);
  } catch {
    return data;
  }
}

function addAll(set: Set<string>, addresses: readonly string[]): void {
  for (const address of addresses) set.add(address);
}

function addBoth(found: ForeignAddresses, more: ForeignAddresses): void {
  addAll(found.loaded, [...more.loaded]);
  addAll(found.scripts, [...more.scripts]);
}
