// A page's text as a tree whose nodes know where they stand in it. The only place that knows the parser.
import { selectAll } from 'css-select';
import type { AnyNode, Document, Element, ParentNode } from 'domhandler';
import { parse, parseFragment, serialize, serializeOuter } from 'parse5';
import { adapter } from 'parse5-htmlparser2-tree-adapter';

export type { AnyNode, Document, Element, ParentNode } from 'domhandler';

export interface Place {
  startOffset: number;
  endOffset: number;
}

/** An element that the parser added has no place, and one that the page never closes has no end tag. */
export interface ElementPlace extends Place {
  startTag?: Place;
  endTag?: Place;
  /** By their names as the page writes them, in lower case. */
  attrs?: Record<string, Place>;
}

export function parsePage(html: string): Document {
  return parse(html, { treeAdapter: adapter, sourceCodeLocationInfo: true });
}

/** Nodes without a place in any page. */
export function parsePiece(html: string): AnyNode[] {
  const nodes = [...parseFragment(html, { treeAdapter: adapter }).childNodes];
  for (const node of nodes) detach(node);
  return nodes;
}

/** As a browser writes it. */
export function written(node: AnyNode): string {
  return serializeOuter(node as Element, { treeAdapter: adapter });
}

/** A whole page, with its doctype. */
export function writtenPage(page: Document): string {
  return serialize(page, { treeAdapter: adapter });
}

export function isEl(node: AnyNode | null | undefined): node is Element {
  return node?.type === 'tag' || node?.type === 'script' || node?.type === 'style';
}

export function placeOf(node: AnyNode): ElementPlace | undefined {
  return (node as { sourceCodeLocation?: ElementPlace | null }).sourceCodeLocation ?? undefined;
}

/** The node and everything below it no longer know where they stood. */
export function dropLocations(node: AnyNode): void {
  (node as { sourceCodeLocation?: unknown }).sourceCodeLocation = undefined;
  for (const child of childrenOf(node)) dropLocations(child);
}

export function childrenOf(node: AnyNode): AnyNode[] {
  return 'children' in node ? node.children : [];
}

export function textOf(node: AnyNode): string {
  return node.type === 'text' ? node.data : childrenOf(node).map(textOf).join('');
}

/** Also an element's attributes of SVG and the like, whose names the parser changes. */
export function writtenAttrName(element: Element, name: string): string {
  const prefix = element['x-attribsPrefix']?.[name];
  return prefix ? `${prefix}:${name}` : name;
}

/** In document order. */
export function elementsIn(root: AnyNode, selector: string): Element[] {
  return selectAll<AnyNode, Element>(selector, root);
}

export function detach(node: AnyNode): void {
  adapter.detachNode(node as Element);
}

export function append(parent: ParentNode, node: AnyNode): void {
  adapter.appendChild(parent as Element, node as Element);
}

export function putBefore(next: AnyNode, node: AnyNode): void {
  adapter.insertBefore(next.parent as Element, node as Element, next as Element);
}

export function textNode(text: string): AnyNode {
  return adapter.createTextNode(text);
}
