/**
 * In a page whose own scripts draw, what stands there isn't all somebody's words. So the person's operations are noted here, by the ids
 * of the elements that they change, until the shell has heard of them. What the person has made of a version is that version, changed
 * only where these notes say so; whatever else stands on the screen is the scripts'.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { isChromeAttrName, isElementIdAttr, STRIPPED_ON_SAVE } from '#shared/page/editor-marks.ts';
import { IDENTIFIED_SELECTOR, UNIDENTIFIED_ELEMENTS } from '#shared/page/element-id.ts';
import { drawsItself } from '../frame/drawing-scripts.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { cleanEditorChromeFrom } from '../operations/clean-markup.ts';
import { CARET_MARK } from '../operations/inner-markup.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { BODY } from './element-keys.ts';
import { lastReport, wasHeard } from './report-stamp.ts';

/** By element id, the number of the report that tells of it. */
type Notes = Map<string, number>;

/** Elements that the person has brought there, from elsewhere in the page or anew. */
const came: Notes = new Map();
const went: Notes = new Map();
/** Elements with other words or other children of their own. */
const inside: Notes = new Map();
/** Elements that are the person's with all in them. */
const whole: Notes = new Map();
/** Ids and names of attributes, with a space between them. */
const attributes: Notes = new Map();
const ALL = [came, went, inside, whole, attributes];

/** An operation is about to be told. `before` is the live markup that it changed; where nobody knows that, all of it is the person's. */
export function noteWritten(op: UndoEntry, before: string): void {
  const id = 'elementId' in op ? op.elementId : null;
  if (!id || op.type === 'aiEdit') return;
  if (op.type === 'elementInsert') noteDifference(null, parse(op.insertedOuterHTML));
  else if (op.type === 'elementDelete') noteDifference(parse(op.deletedOuterHTML), null);
  else if (op.type === 'styleChange') note(attributes, `${id} style`);
  else if (op.type === 'attributeChange') note(attributes, `${id} ${op.attribute}`);
  else if (!('newOuterHTML' in op || 'newInnerHTML' in op)) return;
  else if (!before) note(whole, id);
  else if ('newOuterHTML' in op) noteDifference(parse(before), parse(op.newOuterHTML));
  else noteDifference(parseInside(id, before), parseInside(id, op.newInnerHTML));
}

/** The person has changed something in the element, of which a report is about to tell. */
export function noteWrittenSince(el: Element, before: string): void {
  noteDifference(parse(before), parse(opOuterHTML(el)));
}

/**
 * The person's writing was put into a newer version, where it may stand in other elements than before. The shell can drop the report that
 * tells of it.
 */
export function noteMerged(id: string, theirs: string, merged: string): void {
  noteDifference(parseInside(id, theirs), parseInside(id, merged));
}

/** What no operation tells: the element is the person's with all in it, or only with its own words. */
export function noteWrittenElement(el: Element, isWhole: boolean): void {
  if (drawsItself()) note(isWhole ? whole : inside, keyOf(el));
}

/** Whether that has been said of it, and is still to be told. */
export function isWholeByHand(el: Element): boolean {
  return whole.get(keyOf(el)) === lastReport() + 1;
}

/** The shell's page holds what it had heard by then. */
export function forgetHeard(ack: string | null | undefined): void {
  for (const notes of ALL) for (const [id, report] of notes) if (wasHeard(report, ack)) notes.delete(id);
}

/** The next report tells all of it once more. */
export function tellWrittenAgain(): void {
  for (const notes of ALL) for (const id of notes.keys()) note(notes, id);
}

/** The elements on the page in which something was written. */
export function writtenElements(): Element[] {
  return liveElementsByIds([...inside.keys(), ...whole.keys()]);
}

/** Whether the person has put the element there, and the shell may not know of it. */
export function cameByHand(id: string): boolean {
  return came.has(id);
}

/**
 * Answers, for an element on the screen and the same in the version before, that one with what the person has done in it. The caret is
 * marked.
 */
export function readWritten(before: Document): (live: Element, was: Element) => Element {
  const [known, shown] = [byId(before.body), byId(document.body)];
  return (live, was) => new Written(known, shown, live).of(live, was);
}

function note(notes: Notes, id: string): void {
  notes.set(id, lastReport() + 1);
}

function noteDifference(before: ParentNode | null, now: ParentNode | null): void {
  const [was, is] = [before, now].map((root) => (root ? byId(root) : new Map<string, Element>()));
  for (const [id, el] of is!) {
    const old = was!.get(id);
    if (!old || holderOf(old) !== holderOf(el)) {
      note(came, id);
      went.delete(id);
    }
    if (!old) continue;
    if (ownWords(old) !== ownWords(el)) note(inside, id);
    for (const name of new Set([...old.getAttributeNames(), ...el.getAttributeNames()])) {
      const isSame = old.getAttribute(name) === el.getAttribute(name);
      if (!isSame && !isElementIdAttr(name) && !isChromeAttrName(name)) note(attributes, `${id} ${name}`);
    }
  }
  for (const id of was!.keys()) {
    if (is!.has(id)) continue;
    note(went, id);
    came.delete(id);
  }
}

function parse(outerHTML: string): ParentNode {
  const template = document.createElement('template');
  template.innerHTML = outerHTML;
  return template.content;
}

/** As it is read in that element, where a row of a table means something. */
function parseInside(id: string, innerHTML: string): ParentNode {
  const [live] = liveElementsByIds([id]);
  const holder = inert.createElement('div');
  holder.append(live ? inert.importNode(live, false) : inert.createElement('div'));
  holder.firstElementChild!.innerHTML = innerHTML;
  return holder;
}

const inert = document.implementation.createHTMLDocument('');

function byId(root: ParentNode): Map<string, Element> {
  const found = [...root.querySelectorAll(IDENTIFIED_SELECTOR)].map(
    (el) => [elementIdOf(el) ?? '', el] as const,
  );
  return new Map(found);
}

function holderOf(el: Element): string | null {
  return el.parentElement && elementIdOf(el.parentElement);
}

function ownWords(el: Element): string {
  return [...el.childNodes]
    .map((node) => (node instanceof Element ? (elementIdOf(node) ?? node.outerHTML) : node.nodeValue))
    .join('\n');
}

function keyOf(el: Element): string {
  return elementIdOf(el) ?? (el.localName === BODY ? BODY : '');
}

/** Paragraphs hold elements without an id that are somebody's: what was made bold a moment ago. */
const PARAGRAPH = /^(?:p|h[1-6]|li|blockquote|pre|td|th)$/;

class Written {
  readonly #known: ReadonlyMap<string, Element>;
  readonly #shown: ReadonlyMap<string, Element>;
  readonly #top: Element;
  /** Elements of the version before that stand for one with another id. */
  readonly #twins = new Set<Element>();

  constructor(known: ReadonlyMap<string, Element>, shown: ReadonlyMap<string, Element>, top: Element) {
    [this.#known, this.#shown, this.#top] = [known, shown, top];
  }

  of(live: Element, was: Element): Element {
    const ids = [keyOf(was), keyOf(live)];
    if (ids.some((id) => whole.has(id))) return this.#whole(live);
    const copy = inert.importNode(was, false);
    const now = cleaned(live);
    for (const name of new Set([...copy.getAttributeNames(), ...now.getAttributeNames()])) {
      if (!attributes.has(`${ids[0]} ${name}`)) continue;
      const value = now.getAttribute(name);
      if (value === null) copy.removeAttribute(name);
      else copy.setAttribute(name, value);
    }
    copy.append(...(ids.some((id) => inside.has(id)) ? this.#rewritten(live, was) : this.#asBefore(live, was)));
    return copy;
  }

  /** What stands in an element that the person has written in: their words, and what the file has there. */
  #rewritten(live: Element, was: Element): Node[] {
    const nodes = [...live.childNodes].flatMap((node) => this.#written(node, was));
    // What a script has taken elsewhere, or away, stays where it was written.
    let last = -1;
    for (const el of was.children) {
      const id = elementIdOf(el);
      if (!id || this.#twins.has(el)) continue;
      const at = nodes.findIndex((node) => node instanceof Element && elementIdOf(node) === id);
      if (at >= 0) last = at;
      else if (!went.has(id) && !came.has(id)) {
        while (nodes[last + 1] && !this.#isIn(nodes[last + 1]!, was)) last++;
        const moved = [this.#ofKnown(el), ...this.#newBehind(el, live)];
        nodes.splice(last + 1, 0, ...moved);
        last += moved.length;
      }
    }
    return nodes;
  }

  #isIn(node: Node, was: Element): boolean {
    return node instanceof Element && this.#known.get(elementIdOf(node) ?? '')?.parentElement === was;
  }

  /** What one node is to the person; nothing, where a script has drawn it. */
  #written(node: Node, parent: Element | null): Node[] {
    if (node instanceof Text) return [withCaret(node)];
    if (!(node instanceof Element)) return [inert.importNode(node, true)];
    if (node.matches(STRIPPED_ON_SAVE)) return [];
    const id = elementIdOf(node);
    const was = id ? this.#known.get(id) : undefined;
    if (was) return was.parentElement === parent || came.has(id!) ? [this.of(node, was)] : [];
    if (id && came.has(id)) return this.#standsElsewhere(node, parent) ? [] : [this.#newcomer(node)];
    const twin = parent && this.#twinOf(node, parent);
    if (twin) return [this.of(node, twin)];
    if (!id) {
      const isOwn = !parent || UNIDENTIFIED_ELEMENTS.has(node.localName) || PARAGRAPH.test(parent.localName);
      return isOwn ? [this.#whole(node)] : [];
    }
    if (isWrittenIn(id) && !this.#holdsKnown(node)) return [this.#whole(node)];
    // A script has put it around what was written.
    return [...node.children].flatMap((child) => this.#written(child, parent));
  }

  /** An icon in a line has an id in the version before, and none here, or another one. */
  #twinOf(node: Element, parent: Element): Element | undefined {
    const twin = [...parent.children].find((child) => {
      const id = elementIdOf(child);
      const isMissed = id && !went.has(id) && !this.#shown.has(id);
      return isMissed && child.localName === node.localName && !this.#twins.has(child);
    });
    if (twin) this.#twins.add(twin);
    return twin;
  }

  /** What stands in an element in which the person has written nothing, but may have put something, or taken it away. */
  #asBefore(live: Element, was: Element): Node[] {
    const nodes: Node[] = [];
    for (const node of was.childNodes) {
      const id = node instanceof Element ? elementIdOf(node) : null;
      if (!id) nodes.push(inert.importNode(node, true));
      else if (!went.has(id) && !came.has(id))
        nodes.push(this.#ofKnown(node as Element), ...this.#newBehind(node as Element, live));
    }
    for (const el of this.#newIn(live)) {
      const before = nodes.findLastIndex((node) => node instanceof Element && this.#precedes(node, el));
      nodes.splice(before + 1, 0, ...this.#written(el, was));
    }
    return nodes;
  }

  /** What the person has put in, if only into something that a script has put around it. */
  #newIn(live: Element): Element[] {
    return [...live.children].flatMap((el) => {
      const id = elementIdOf(el);
      if (!id || el.matches(STRIPPED_ON_SAVE)) return [];
      if (came.has(id)) return [el];
      if (this.#known.has(id)) return [];
      // Where somebody wrote in what a script had drawn, that is theirs now.
      return isWrittenIn(id) && !this.#holdsKnown(el) ? [el] : this.#newIn(el);
    });
  }

  /**
   * Behind a line that a script has put into another element, a new one belongs where the file has that line: whoever has parted it has
   * taken no words out of it. Only whoever reads the whole page finds it there.
   */
  #newBehind(was: Element, parent: Element): Element[] {
    const live = this.#shown.get(elementIdOf(was) ?? '');
    const found: Element[] = [];
    if (!live || this.#top !== document.body || parent.contains(live)) return found;
    for (let next = live.nextElementSibling; next && this.#isNew(next); next = next.nextElementSibling)
      found.push(this.#newcomer(next));
    return found;
  }

  #standsElsewhere(el: Element, parent: Element | null): boolean {
    let before = el.previousElementSibling;
    while (before && this.#isNew(before)) before = before.previousElementSibling;
    const line = before && this.#known.get(elementIdOf(before) ?? '');
    if (this.#top !== document.body || !line || line.parentElement === parent || isByHand(line)) return false;
    // Whatever a script has taken away altogether is never come by.
    for (let at = line.parentElement; at && at.localName !== BODY; at = at.parentElement)
      if (!this.#shown.has(elementIdOf(at) ?? '') || isByHand(at)) return false;
    return true;
  }

  #isNew(el: Element): boolean {
    const id = elementIdOf(el) ?? '';
    return came.has(id) && !this.#known.has(id);
  }

  #holdsKnown(el: Element): boolean {
    return [...el.querySelectorAll(IDENTIFIED_SELECTOR)].some((inner) => {
      const id = elementIdOf(inner) ?? '';
      return this.#known.has(id) || came.has(id);
    });
  }

  #precedes(node: Element, el: Element): boolean {
    const live = this.#shown.get(elementIdOf(node) ?? '');
    return !!live && (live.compareDocumentPosition(el) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;
  }

  #ofKnown(was: Element): Element {
    const live = this.#shown.get(elementIdOf(was) ?? '');
    return live && this.#top.contains(live) ? this.of(live, was) : inert.importNode(was, true);
  }

  #newcomer(el: Element): Element {
    const copy = cleaned(el);
    copy.append(...[...el.childNodes].flatMap((node) => this.#written(node, null)));
    return copy;
  }

  #whole(el: Element): Element {
    const copy = cleaned(el);
    for (const node of el.childNodes) {
      if (node instanceof Text) copy.append(withCaret(node));
      else if (!(node instanceof Element)) copy.append(inert.importNode(node, true));
      else if (!node.matches(STRIPPED_ON_SAVE)) copy.append(this.#whole(node));
    }
    return copy;
  }
}

/** The person has put it there, or all in it. */
function isByHand(el: Element): boolean {
  const id = keyOf(el);
  return came.has(id) || went.has(id) || whole.has(id);
}

function isWrittenIn(id: string): boolean {
  return inside.has(id) || whole.has(id);
}

/** The element alone, without what the editor has put on it. */
function cleaned(live: Element): Element {
  const copy = inert.importNode(live, false);
  cleanEditorChromeFrom(copy);
  return copy;
}

function withCaret(text: Text): Text {
  const copy = inert.importNode(text, false);
  const selection = getSelection();
  if (selection?.focusNode === text) copy.insertData(selection.focusOffset, CARET_MARK);
  return copy;
}
