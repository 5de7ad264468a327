// A page that can be changed as a tree while its text stays the page's own: every byte that no edit touches is copied
// from the source.
import { VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import {
  type AnyNode,
  append,
  childrenOf,
  type Document,
  detach,
  dropLocations,
  type Element,
  elementsIn,
  isEl,
  parsePage,
  parsePiece,
  placeOf,
  textNode,
  textOf,
  written,
} from './page-tree.ts';
import { applySplices, type Splice, tagSplices } from './tag-splices.ts';

export class PatchableHtml {
  readonly source: string;
  readonly $: Document;
  edits = 0;
  readonly contentReplaced = new Set<Element>();
  /** Before their first change. */
  readonly originalAttrs = new Map<Element, Record<string, string>>();
  /** Where the content stood of elements that the page never closes. */
  readonly #openEnds = new Map<AnyNode, number>();

  constructor(source: string) {
    this.source = source;
    this.$ = parsePage(source);
  }

  all(selector: string): Element[] {
    return elementsIn(this.$, selector);
  }

  attr(element: Element, name: string): string | null {
    return element.attribs[name] ?? null;
  }

  text(element: Element): string {
    return textOf(element);
  }

  setAttr(element: Element, name: string, value: string): void {
    this.#remember(element);
    element.attribs[name] = value;
  }

  removeAttr(element: Element, name: string): void {
    this.#remember(element);
    delete element.attribs[name];
  }

  /** Texts, and elements of this page, which move. */
  setChildren(element: Element, parts: readonly (string | AnyNode)[]): void {
    for (let at: AnyNode | null = element; at; at = at.parent) this.#rememberEnd(at);
    for (const part of parts) {
      if (typeof part === 'string') continue;
      for (let at = part.parent; at; at = at.parent) this.#rememberEnd(at);
      detach(part);
    }
    for (const child of [...element.children]) detach(child);
    for (const part of parts) {
      if (typeof part !== 'string') append(element, part);
      else if (part) append(element, textNode(part));
    }
    this.contentReplaced.add(element);
    this.edits++;
  }

  serialize(): string {
    if (this.edits === 0) return this.source;
    const above = this.editedAncestors();
    const splices: Splice[] = [];
    for (const element of new Set([...this.originalAttrs.keys(), ...this.contentReplaced])) {
      if (!this.#comesOutItself(element)) continue;
      if (!placeOf(element)?.startTag) throw new Error('[doc-engine] an edited element has no source location');
      const before = this.originalAttrs.get(element);
      if (before) splices.push(...tagSplices(this.source, element, before));
      if (!this.contentReplaced.has(element)) continue;
      const { startOffset: start, endOffset: end } = this.innerRange(element);
      splices.push({ start, end, text: this.emitChildren(element, above) });
    }
    return applySplices(this.source, splices);
  }

  /** Every element with an edited one somewhere below it. */
  editedAncestors(): Set<AnyNode> {
    const above = new Set<AnyNode>();
    for (const element of [...this.originalAttrs.keys(), ...this.contentReplaced])
      for (let at = element.parent; at && !above.has(at); at = at.parent) above.add(at);
    return above;
  }

  emitChildren(element: AnyNode, above: Set<AnyNode>): string {
    return childrenOf(element)
      .map((child) => this.emitNode(child, above))
      .join('');
  }

  emitNode(node: AnyNode, above: Set<AnyNode>): string {
    const place = placeOf(node);
    const own = (from = place) => this.source.slice(from!.startOffset, from!.endOffset);
    if (!isEl(node)) return place ? own() : written(node);
    const tag = place?.startTag;
    if (!tag) return written(node);
    const before = this.originalAttrs.get(node);
    const opening = before
      ? applySplices(own(tag), tagSplices(this.source, node, before), tag.startOffset)
      : own(tag);
    if (VOID_ELEMENTS.has(node.name)) return opening;
    const isChanged = this.contentReplaced.has(node) || above.has(node);
    const content = isChanged ? this.emitChildren(node, above) : own(this.innerRange(node));
    return opening + content + (place.endTag ? own(place.endTag) : `</${node.name}>`);
  }

  /** Without an end tag, what an element holds ends with its last child. */
  innerRange(element: Element): { startOffset: number; endOffset: number } {
    const { startTag, endTag } = placeOf(element)!;
    const startOffset = startTag!.endOffset;
    if (endTag) return { startOffset, endOffset: endTag.startOffset };
    return { startOffset, endOffset: this.#openEnds.get(element) ?? endOfChildren(element, startOffset) };
  }

  /** Not along with the new content of one above it, and not when it has left the page. */
  #comesOutItself(element: Element): boolean {
    let at: AnyNode = element;
    while (at.parent) {
      at = at.parent;
      if (isEl(at) && this.contentReplaced.has(at)) return false;
    }
    return at === this.$;
  }

  /** Before its children move. */
  #rememberEnd(node: AnyNode): void {
    const place = placeOf(node);
    if (!isEl(node) || !place?.startTag || place.endTag || this.#openEnds.has(node)) return;
    this.#openEnds.set(node, endOfChildren(node, place.startTag.endOffset));
  }

  #remember(element: Element): void {
    if (!this.originalAttrs.has(element)) this.originalAttrs.set(element, { ...element.attribs });
    this.edits++;
  }
}

function endOfChildren(element: Element, start: number): number {
  return element.children.reduce((end, child) => Math.max(end, placeOf(child)?.endOffset ?? 0), start);
}

/** A piece of markup as a node that no page has, for `setChildren`. */
export function markup(html: string): AnyNode {
  const [node] = parsePiece(html);
  if (!node) return textNode('');
  dropLocations(node);
  return node;
}
