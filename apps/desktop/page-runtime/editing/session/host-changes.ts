/**
 * What changed inside a large text host, told by the browser's mutation records and so without reading the host.
 *
 * A ledger notes records as they come and answers, when asked, with the fewest changes that lead from the host as it
 * was to the host as it is: the smallest blocks whose inside changed, and the blocks that came and went. What a block
 * held before is put together from the old values in the records, so nothing has to be copied before an edit. Element
 * ids are no part of a change: an element that gets one had it all along, unless it had another.
 *
 *   <p>one</p><p>two</p>   Enter after "on", then "x" after "two"
 *   edit p1 (was "one"), insert p2, edit p3 (was "two")
 */
import { isChromeAttrName, isElementIdAttr, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { keepLeadingLineFeeds } from '#shared/page/markup-tags.ts';
import { changedStretch, compareStretch, type ListChange, type Stretch, takenBack } from './child-lists.ts';

/**
 * Applied in the order in which they are listed, the changes are right one by one: what goes, then what is different,
 * then what comes. Indexes count authored children at that moment.
 */
export type HostChange =
  | { kind: 'delete'; parent: Element; index: number; before: () => string }
  | { kind: 'edit'; element: Element; before: () => Element }
  /** Loose text directly in the element, or nearly all of it is new: everything inside is one change. */
  | { kind: 'inside'; element: Element; before: () => string }
  | { kind: 'attribute'; element: Element; name: string; before: string | null }
  | { kind: 'insert'; parent: Element; index: number; element: Element };

/** The observer must be asked for these, old values included. */
export const LEDGER_OBSERVES: MutationObserverInit = {
  subtree: true,
  childList: true,
  characterData: true,
  characterDataOldValue: true,
  attributes: true,
  attributeOldValue: true,
};

export class HostLedger {
  readonly #host: Element;
  readonly #texts = new Map<Node, string>();
  readonly #attributes = new Map<Element, Map<string, string | null>>();
  readonly #lists = new Map<Node, MutationRecord[]>();
  /** Of a word in bold that is parted, the second half is the old element, with an id of its own. */
  readonly #formerIds = new Map<Element, string>();

  constructor(host: Element) {
    this.#host = host;
  }

  get empty(): boolean {
    return !this.#texts.size && !this.#attributes.size && !this.#lists.size;
  }

  /** Records must come in the order in which they happened. */
  note(records: readonly MutationRecord[]): void {
    for (const record of records) {
      if (!this.#knows(record.target) && isInChrome(record.target)) continue;
      if (record.type === 'characterData') {
        if (!this.#texts.has(record.target)) this.#texts.set(record.target, record.oldValue ?? '');
      } else if (record.type === 'attributes') {
        this.#noteAttribute(record.target as Element, record.attributeName!, record.oldValue);
      } else {
        const list = this.#lists.get(record.target);
        if (list) list.push(record);
        else this.#lists.set(record.target, [record]);
      }
    }
  }

  /** Asked before whether it is drawn by the runtime: a format for a whole book brings several records for each block. */
  #knows(node: Node): boolean {
    return this.#lists.has(node) || this.#texts.has(node) || this.#attributes.has(node as Element);
  }

  clear(): void {
    this.#texts.clear();
    this.#attributes.clear();
    this.#lists.clear();
    this.#formerIds.clear();
  }

  /** All that changed as one change of the host, whose parent knows it. */
  asOne(): HostChange[] {
    return this.empty ? [] : [{ kind: 'edit', element: this.#host, before: () => this.#before(this.#host) }];
  }

  changes(): HostChange[] {
    if (this.empty) return [];
    const edited = new Set<Element>();
    const moves: (ListChange & { parent: Element })[] = [];
    for (const text of this.#texts.keys()) {
      if (this.#holds(text)) edited.add(this.#blockOf(text.parentElement!));
    }
    for (const [target, records] of this.#lists) {
      if (edited.size > MANY) return [this.#inside(this.#host)];
      if (!this.#holds(target)) continue;
      const parent = target as Element;
      const stretch = changedStretch(parent, records);
      if (isInline(parent) || this.#movesWords(parent, stretch)) edited.add(this.#blockOf(parent));
      else moves.push({ parent, ...compareStretch(parent, stretch) });
    }
    const marked = new Set<Element>();
    for (const el of this.#attributes.keys()) {
      if (!this.#holds(el) || el === this.#host) continue;
      if (isInline(el)) edited.add(this.#blockOf(el));
      else marked.add(el);
    }

    const exchanges = moves.reduce((sum, { exchanged }) => sum + exchanged.length, 0);
    if (edited.has(this.#host) || edited.size + marked.size + exchanges > MANY)
      return [this.#inside(this.#host)];

    const arrived = new Set<Element>();
    const replaced = new Set<Element>();
    /** What stood where an element with the same id stands now. */
    const was = new Map<Element, Element>();
    for (const { parent, went, came, exchanged, stayed } of moves) {
      if (went.length + came.length > stayed + FEW) replaced.add(parent);
      for (const { element } of came) arrived.add(element);
      for (const [old, now] of exchanged) was.set(now, old);
    }
    for (const element of was.keys()) edited.add(element);

    const covered = (el: Element, withSelf: boolean) =>
      this.#isInside(el, withSelf, (above) => edited.has(above) || arrived.has(above) || replaced.has(above));
    const changes: HostChange[] = [];
    for (const { parent, went } of moves) {
      if (covered(parent, true)) continue;
      for (const { index, element } of went) {
        changes.push({
          kind: 'delete',
          parent,
          index,
          before: () => keepLeadingLineFeeds(this.#before(element).outerHTML),
        });
      }
    }
    for (const element of replaced) {
      if (!edited.has(element) && !arrived.has(element) && !covered(element, false))
        changes.push(this.#inside(element));
    }
    for (const element of edited) {
      if (arrived.has(element) || covered(element, false)) continue;
      changes.push({ kind: 'edit', element, before: () => this.#before(was.get(element) ?? element) });
    }
    for (const element of marked) {
      if (covered(element, true)) continue;
      for (const [name, before] of this.#attributes.get(element)!) {
        if (element.getAttribute(name) !== before) changes.push({ kind: 'attribute', element, name, before });
      }
    }
    for (const { parent, came } of moves) {
      if (covered(parent, true)) continue;
      for (const { index, element } of came) changes.push({ kind: 'insert', parent, index, element });
    }
    return changes;
  }

  #inside(element: Element): HostChange {
    return { kind: 'inside', element, before: () => keepLeadingLineFeeds(this.#before(element).innerHTML) };
  }

  #noteAttribute(el: Element, name: string, before: string | null): void {
    if (name === ELEMENT_ID_ATTR && before && !this.#formerIds.has(el)) this.#formerIds.set(el, before);
    if (isChromeAttrName(name) || isElementIdAttr(name)) return;
    const known = this.#attributes.get(el);
    if (!known) this.#attributes.set(el, new Map([[name, before]]));
    else if (!known.has(name)) known.set(name, before);
  }

  #holds(node: Node): boolean {
    return this.#host.contains(node);
  }

  /** The nearest block at or above an element, at most a child of the host; the host itself for loose text in it. */
  #blockOf(el: Element): Element {
    let block = el;
    while (isInline(block) && block !== this.#host && block.parentElement !== this.#host) {
      block = block.parentElement!;
    }
    return block;
  }

  #isInside(el: Element, withSelf: boolean, test: (above: Element) => boolean): boolean {
    for (let at = withSelf ? el : el.parentElement; at; at = at === this.#host ? null : at.parentElement) {
      if (test(at)) return true;
    }
    return false;
  }

  /** Child elements alone tell where a block came or went only where no words stand beside them. */
  #movesWords(parent: Element, { before, now, beside }: Stretch): boolean {
    /** A text may be emptied before it is taken away. */
    const hadWords = (node: ChildNode | null) =>
      node instanceof CharacterData && /\S/.test(this.#texts.get(node) ?? '');
    const isInLine = (node: ChildNode | null) =>
      isWords(node) || hadWords(node) || (parent !== this.#host && node instanceof Element && isInline(node));
    return [...before, ...now].some(isInLine) || beside.some(isWords);
  }

  /** The node as it was, as a copy in a document without scripts and pictures. */
  #before<N extends Node>(node: N): N {
    const copy = inert().importNode(node, false);
    if (node instanceof CharacterData) {
      (copy as N & CharacterData).data = this.#texts.get(node) ?? node.data;
      return copy;
    }
    if (copy instanceof Element) {
      for (const [name, value] of this.#attributes.get(node as Node as Element) ?? []) {
        if (value === null) copy.removeAttribute(name);
        else copy.setAttribute(name, value);
      }
      const id = this.#formerIds.get(node as Node as Element);
      if (id) copy.setAttribute(ELEMENT_ID_ATTR, id);
    }
    const children = takenBack([...node.childNodes], this.#lists.get(node) ?? []);
    for (const child of children) copy.appendChild(this.#before(child));
    return copy;
  }
}

/** So many blocks may come and go one by one, however few there are. */
const FEW = 20;

/** With more changed blocks than this, the host as a whole is the smaller change. */
const MANY = 400;

const INLINE_TAGS = new Set(
  (
    'a abbr audio b bdi bdo big br button canvas cite code data del dfn em font i iframe img input ins kbd label mark ' +
    'object picture q rp rt ruby s samp select small span strike strong sub sup textarea time tt u var video wbr'
  ).split(' '),
);

/** Also drawings, formulas and elements that a page defines itself. */
function isInline(el: Element): boolean {
  return INLINE_TAGS.has(el.localName) || el.namespaceURI !== XHTML || el.localName.includes('-');
}

const XHTML = 'http://www.w3.org/1999/xhtml';

function isInChrome(node: Node): boolean {
  const el = node instanceof Element ? node : node.parentElement;
  return el?.closest(`[${OVERLAY_ATTR}]`) != null;
}

function isWords(node: Node | null): boolean {
  return node instanceof Text && /\S/.test(node.data);
}

let inertDocument: Document | null = null;

function inert(): Document {
  return (inertDocument ??= document.implementation.createHTMLDocument(''));
}
