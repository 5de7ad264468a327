// A page's text as a tree whose nodes know where they stand in it. The only place that knows the parser.
import { selectAll } from 'css-select';
import type { AnyNode, Document, Element } from 'domhandler';
import { parse, parseFragment } from 'parse5';
import { adapter } from 'parse5-htmlparser2-tree-adapter';

export type { AnyNode, Document, Element } from 'domhandler';

export interface Place {
  startOffset: number;
  endOffset: number;
}

/** Attributes are keyed by their names as written, in lower case. An element that the parser added has no place. */
export interface ElementPlace extends Place {
  startTag?: Place;
  endTag?: Place;
  attrs?: Record<string, Place>;
}

export function parsePage(html: string): Document {
  return parse(html, { treeAdapter: adapter, sourceCodeLocationInfo: true });
}

/** Nodes without a place in any page. */
export function parsePiece(html: string): AnyNode[] {
  return [...parseFragment(html, { treeAdapter: adapter }).childNodes];
}

export function isElement(node: AnyNode): node is Element {
  return node.type === 'tag' || node.type === 'script' || node.type === 'style';
}

export function placeOf(node: AnyNode): ElementPlace | undefined {
  return (node as { sourceCodeLocation?: ElementPlace | null }).sourceCodeLocation ?? undefined;
}

/** In document order. */
export function elementsIn(root: AnyNode, selector: string): Element[] {
  return selectAll<AnyNode, Element>(selector, root);
}
