// Where a page's scripts draw, the page stands there twice: as its file has it, and as it is shown, with lists filled, marks put around
// words and paragraphs taken elsewhere. A change that somebody has made in one of the two is made in the other here. Elements are known by
// their ids, and words are merged; what only one of the two has stays there.
import { mergeMarkup } from '../../text/markup-merge.ts';
import { changedPieces } from '../../text/text-pieces.ts';
import { IDENTIFIED_SELECTOR, UNIDENTIFIED_ELEMENTS } from '../element-id.ts';
import { ID_IN_TAG } from '../mend-blocks.ts';
import { becomeLike } from './become-like.ts';
import { elementIdOf } from './id-marks.ts';
import { inertDocument } from './inert-markup.ts';
import { markupOf, oneElement } from './one-element.ts';

/** The page in which a change is to be made. */
export interface OtherPage {
  find(id: string): Element | null | undefined;
  /** A copy of the element, to be compared. */
  read(el: Element): Element;
  /** Makes an element of the page what the other is, which is used up. Answers what stands there now. */
  write(el: Element, next: Element): Element;
  /** What has left the page, by its id: as it was there, null for what was only drawn, and as it was shown. */
  left: Map<string, { there: Element | null; shown: Element }>;
  /** Whatever has changed in what only a script has drawn, nobody has written there. */
  sparesDrawn?: boolean | undefined;
}

/** One that isn't shown. */
export function inPage(find: OtherPage['find'], left: OtherPage['left'] = new Map()): OtherPage {
  return { find, left, read: copyOf, write: becomeLike };
}

/**
 * `before` and `now` are one element, with all in it, and `there` is the same in the other page. Answers the elements of that page in which
 * something is different now; null, and nothing done, where it has no place for the change.
 */
export function carryChange(
  before: Element,
  now: Element,
  page: OtherPage,
  there = page.find(elementIdOf(now) ?? '') ?? null,
): Element[] | null {
  if (before.isEqualNode(now)) return [];
  const inner = there ? changedInside(before, now) : [];
  if (!inner.length || !inner.every(([, el]) => page.find(elementIdOf(el)!)))
    return new Change(before, now, page, there).carry();
  return inner.flatMap(([old, next]) => carryChange(old, next, page) ?? []);
}

/** The elements that have changed in it, where nothing else has: the rest of a long page need not be looked at. */
function changedInside(before: Element, now: Element): [Element, Element][] {
  const isSame = before.cloneNode(false).isEqualNode(now.cloneNode(false));
  if (!isSame || before.childNodes.length !== now.childNodes.length) return [];
  const changed: [Element, Element][] = [];
  let next = now.firstChild;
  for (let old = before.firstChild; old && next; old = old.nextSibling, next = next.nextSibling) {
    if (old.isEqualNode(next)) continue;
    const id = old instanceof Element ? elementIdOf(old) : null;
    if (!id || !(next instanceof Element) || elementIdOf(next) !== id) return [];
    changed.push([old as Element, next]);
  }
  return haveExchanged(changed) ? [] : changed;
}

/** Whether something has gone from one of them into another. */
function haveExchanged(changed: readonly [Element, Element][]): boolean {
  if (changed.length < 2) return false;
  const homes = new Map(changed.flatMap(([old], at) => [...byId(old).keys()].map((id) => [id, at])));
  return changed.some(([, next], at) => holds(next, (id) => (homes.get(id) ?? at) !== at));
}

/** What has become of one element, and has come beside it. */
interface Part {
  there: Element;
  old: Element;
  next: readonly Element[];
}

/** The three sides of a merge. */
type Side = 'there' | 'before' | 'now';

class Change {
  readonly #before: Element;
  readonly #now: Element;
  readonly #there: Element | null;
  readonly #page: OtherPage;
  readonly #was: Map<string, Element>;
  readonly #is: ReadonlyMap<string, Element>;
  /** The start tags of what is only shown, and has changed: whoever parts a line may have parted one of them. */
  readonly #drawn: ReadonlySet<string>;
  /** What is written by itself, as the other page has it elsewhere. */
  readonly #apart = new Set<Node>();

  constructor(before: Element, now: Element, page: OtherPage, there: Element | null) {
    [this.#before, this.#now, this.#page, this.#there] = [before, now, page, there];
    [this.#was, this.#is] = [byId(before), byId(now)];
    const changed = [...this.#was].filter(([id, el]) => !page.find(id) && !this.#is.get(id)?.isEqualNode(el));
    this.#drawn = new Set(changed.map(([, el]) => bareTag(el)));
  }

  carry(): Element[] | null {
    const elsewhere = this.#standingElsewhere();
    if (!this.#there && !elsewhere.length) return null;
    const all = [...this.#was.keys()].filter((id) => !this.#is.has(id));
    const gone = new Set(all.filter((id) => this.#page.find(id)));
    for (const id of all) if (!gone.has(idOf(this.#was.get(id)!.parentElement!))) this.#leave(id);
    // What somebody takes to another place comes back there.
    for (const id of this.#movedOf(elsewhere)) {
      this.#leave(id)?.remove();
      this.#apart.add(this.#was.get(id)!);
      this.#was.delete(id);
    }
    const parts: Part[] = this.#there ? [{ there: this.#there, old: this.#before, next: [this.#now] }] : [];
    for (const id of elsewhere) {
      const [there, old, now] = [this.#page.find(id), this.#was.get(id), this.#is.get(id)];
      if (!there || !old || !now) continue;
      const next = this.#withNewBeside(now);
      for (const el of [old, ...next]) this.#apart.add(el);
      if (next.length > 1 || !old.isEqualNode(now)) parts.push({ there, old, next });
    }
    const changed = parts.flatMap((part) => this.#merge(part));
    for (const id of gone) {
      const el = this.#page.find(id);
      if (!el?.parentElement) continue;
      changed.push(el.parentElement);
      el.remove();
    }
    return changed;
  }

  /** What the other page has in something else, or holds in another order. */
  #standingElsewhere(): string[] {
    const lines = new Map<Element | null, string[]>();
    for (const [id, el] of this.#was) {
      const there = el === this.#before ? null : this.#page.find(id);
      if (!there) continue;
      const shownIn = around(el, (up) => (up === this.#before ? this.#there : this.#page.find(idOf(up))));
      const standsIn = around(there, (up) => (up === this.#there || this.#was.has(idOf(up)) ? up : null));
      const holder = shownIn === standsIn ? shownIn : null;
      if (!lines.get(holder)?.push(id)) lines.set(holder, [id]);
    }
    return [...lines].flatMap(([holder, ids]) => (holder && this.#areInOrder(ids) ? [] : ids));
  }

  #areInOrder(ids: readonly string[]): boolean {
    const els = ids.map((id) => this.#page.find(id)!);
    const { DOCUMENT_POSITION_FOLLOWING: behind } = Node;
    return els.every((el, at) => at === 0 || els[at - 1]!.compareDocumentPosition(el) & behind);
  }

  /** Those of them that stand at another place among them now. */
  #movedOf(ids: readonly string[]): string[] {
    const known = new Set(ids);
    const [was, is] = [this.#was, this.#is].map((all) => [...all.keys()].filter((id) => known.has(id)));
    return changedPieces(was!, is!).flatMap(({ newFrom, newTo }) => is!.slice(newFrom, newTo));
  }

  /** With what is new behind it, and before it where nothing else is. */
  #withNewBeside(el: Element): Element[] {
    const newOn = (side: 'previousElementSibling' | 'nextElementSibling') => {
      const found: Element[] = [];
      let next = el[side];
      for (; next && !this.#page.find(idOf(next)); next = next[side]) if (this.#isNew(next)) found.push(next);
      return { found, isAll: !next };
    };
    const before = newOn('previousElementSibling');
    return [...(before.isAll ? before.found.reverse() : []), el, ...newOn('nextElementSibling').found];
  }

  #isNew(el: Element): boolean {
    const id = idOf(el);
    return id !== '' && !this.#was.has(id) && !this.#page.find(id);
  }

  /** Remembers how the page has what goes from there. What it holds, and is shown elsewhere, stays. */
  #leave(id: string): Element | null {
    const [there = null, shown] = [this.#page.find(id), this.#was.get(id)!];
    for (const [inner, el] of there ? byId(there) : [])
      if (this.#is.has(inner) && !shown.contains(this.#was.get(inner)!)) there!.before(el);
    const { left } = this.#page;
    // It may be told twice.
    if (!there && left.has(id)) return null;
    left.set(id, { there: there && this.#page.read(there), shown });
    if (left.size > MOST_LEFT) left.delete(left.keys().next().value!);
    return there;
  }

  #merge({ there, old, next }: Part): Element[] {
    const written = (el: Element, side: Side) =>
      this.#isNew(el) ? this.#node(el, side, false) : this.#element(el, side, false);
    const write = (side: Side, els: readonly Element[]) =>
      `<div>${els.map((el) => written(el, side)).join('')}</div>`;
    const [before, now] = [write('before', [old]), write('now', next)];
    if (before === now) return [];
    const copy = this.#page.read(there);
    const own = write('there', [copy]);
    // Where nothing is drawn, the page becomes what is shown.
    const made = parsed(own === before ? now : mergeMarkup(before, now, own)?.html) ?? parsed(now);
    if (!made) return [];
    const breaks = new Map([...lineBreaksIn(this.#now), ...lineBreaksIn(copy)]);
    const around = idOf(there.parentElement ?? there);
    for (const el of [...made.children]) {
      breakLines(el, breaks);
      const text = el.previousSibling && breaks.get(`${around} ${idOf(el)}`);
      if (text) el.before(text);
    }
    this.#fill(made, there, copy);
    const [only, ...more] = made.children;
    const parent = there.parentElement;
    const isBody = there.localName === 'body';
    if (!more.length && (isBody || only!.localName === there.localName)) {
      const here = this.#page.write(there, isBody ? asBody(only!) : only!);
      return [parent && bareTag(here) !== bareTag(copy) ? parent : here];
    }
    // Words may have gone from one to another, and whoever writes there goes along.
    const holder = this.#page.read(parent!);
    byId(holder)
      .get(idOf(there))!
      .replaceWith(...made.childNodes);
    return [this.#page.write(parent!, holder)];
  }

  /** Puts in the elements in which nothing has changed. */
  #fill(made: Element, there: Element, copy: Element): void {
    const own = byId(copy);
    const comments = made.ownerDocument.createTreeWalker(made, NodeFilter.SHOW_COMMENT);
    const marks: Comment[] = [];
    while (comments.nextNode()) marks.push(comments.currentNode as Comment);
    for (const mark of marks) {
      const id = MARK.exec(mark.data)?.[1];
      if (!id) continue;
      const el = this.#page.find(id);
      const kept = own.get(id) ?? (el && this.#page.read(el));
      if (el && !there.contains(el)) el.remove();
      if (kept) mark.replaceWith(kept);
      else mark.remove();
    }
  }

  /** One node as it would be in the other page. A mark stands for an element in which nothing has changed. */
  #node(node: Node, side: Side, isInLine: boolean): string {
    if (!(node instanceof Element)) return markupOfNode(node);
    const id = elementIdOf(node);
    if (!id) return this.#element(node, side, isInLine);
    const left = this.#page.left.get(id);
    const [old = left?.there === null ? left.shown : undefined, next] = [this.#was.get(id), this.#is.get(id)];
    if (this.#page.find(id)) {
      // What only the other page has may stand around words and elements that have changed.
      const isAround = !next && (isInLine || holds(node, (inner) => this.#was.has(inner)));
      const isLeft = old ? next && old.isEqualNode(next) : !isAround;
      return isLeft ? `<!--at:${id}-->` : this.#element(node, side, isInLine);
    }
    if (!old) {
      const back = this.#comeBack(id, node);
      if (back) return markupOf(back);
      if (!isInLine || !this.#drawn.has(bareTag(node))) return this.#element(node, side, isInLine);
    }
    // A script has drawn it, perhaps around words or elements that both have.
    if (isInLine) return EDGE + this.#inner(node, side, true) + EDGE;
    if (holds(node, this.#page.find)) return this.#inner(node, side, false);
    // Where somebody wrote in it, it is theirs now.
    const isTheirs = side === 'now' && !this.#page.sparesDrawn && !old!.isEqualNode(next!);
    const isEmptied = isTheirs && !next!.textContent.trim() && !holds(next!, (id) => !this.#was.has(id));
    return isTheirs && !isEmptied ? this.#element(node, side, false) : '';
  }

  #element(el: Element, side: Side, isInLine: boolean): string {
    const [start, end] = tagsOf(side === 'there' ? el : this.#ownTag(el, side));
    return start + this.#inner(el, side, isInLine || LINE.test(el.localName)) + end;
  }

  /** Of a tag that has changed, only what is different is somebody's: a script may have given the element a class, say. */
  #ownTag(el: Element, side: Side): Element {
    const [was, is, there] = [this.#was.get(idOf(el)), this.#is.get(idOf(el)), this.#page.find(idOf(el))];
    if (!was || !is || there?.localName !== was.localName || bareTag(was) === bareTag(is)) return el;
    const own = this.#page.read(there);
    if (side === 'before') return own;
    const next = is.ownerDocument.createElement(is.localName);
    for (const { name, value } of own.attributes) next.setAttribute(name, value);
    for (const name of new Set([...was.getAttributeNames(), ...is.getAttributeNames()])) {
      const value = is.getAttribute(name);
      if (value === null) next.removeAttribute(name);
      else if (value !== was.getAttribute(name)) next.setAttribute(name, value);
    }
    return next;
  }

  #inner(el: Element, side: Side, isInLine: boolean): string {
    if (UNIDENTIFIED_ELEMENTS.has(el.localName)) return el.innerHTML;
    return Array.from(el.childNodes, (node) =>
      this.#apart.has(node) || (!isInLine && isLineBreak(node)) ? '' : this.#node(node, side, isInLine),
    ).join('');
  }

  /** What comes back is as it was in the page, with what has been changed in it since. */
  #comeBack(id: string, now: Element): Element | null {
    const left = this.#page.left.get(id);
    if (!left?.there) return null;
    // It may come back as another kind of element.
    const place = now.ownerDocument.createElement('div');
    place.append(copyOf(left.there));
    const inside = byId(place);
    carryChange(
      left.shown,
      now,
      inPage((id) => inside.get(id)),
      place.firstElementChild,
    );
    return place.firstElementChild;
  }
}

/** What a script has put around some of the words in these holds words of the file. */
const LINE = /^(?:p|h[1-6]|li|blockquote|pre|td|th|figcaption|summary|button|label|dt|dd|a)$/;
/** Stands where a drawn element begins or ends among words. */
const EDGE = '\u0002';
const MARK = /^at:(.+)$/;
/** There may be pictures among them. */
const MOST_LEFT = 500;

/** '' where it has none. */
const idOf = (el: Element) => elementIdOf(el) ?? '';
const copyOf = (el: Element) => el.cloneNode(true) as Element;

/** Between elements, these are how a page is spelled, and nobody's words: each page keeps its own. */
const isLineBreak = (node: Node | null) => node instanceof Text && /^\s*\n\s*$/.test(node.data);

/** By what they stand in, and before what; before nothing at its end. */
function lineBreaksIn(root: Element): Map<string, string> {
  const found = new Map<string, string>();
  const texts = root.ownerDocument.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (!isLineBreak(text)) continue;
    const place = `${idOf(text.parentElement!)} ${nameOf(text.nextSibling)}`;
    found.set(place, text.data);
  }
  return found;
}

function breakLines(el: Element, breaks: ReadonlyMap<string, string>): void {
  if (LINE.test(el.localName) || UNIDENTIFIED_ELEMENTS.has(el.localName)) return;
  for (const node of [...el.childNodes, null]) {
    const before = node ? node.previousSibling : el.lastChild;
    const text = breaks.get(`${idOf(el)} ${nameOf(node)}`);
    if (text && !(node instanceof Text || before instanceof Text)) el.insertBefore(new Text(text), node);
    if (node instanceof Element) breakLines(node, breaks);
  }
}

function nameOf(node: Node | null): string {
  if (node instanceof Element) return elementIdOf(node) ?? node.outerHTML;
  return node instanceof Comment ? (MARK.exec(node.data)?.[1] ?? node.data) : '';
}

function parsed(markup: string | undefined): Element | null {
  const written = markup?.replaceAll(EDGE, '');
  const el = written ? oneElement(inertDocument(), written) : null;
  return el && markupOf(el) === written ? el : null;
}

/** What the nearest one around it that gives anything gives. */
function around(el: Element, give: (up: Element) => Element | null | undefined): Element | null {
  let up = el.parentElement;
  while (up && !give(up)) up = up.parentElement;
  return up && give(up)!;
}

function holds(el: Element, isMeant: (id: string) => unknown): boolean {
  return [...byId(el).keys()].some(isMeant);
}

export function byId(root: Element): Map<string, Element> {
  const found = new Map<string, Element>();
  for (const el of [root, ...root.querySelectorAll(IDENTIFIED_SELECTOR)]) {
    const id = elementIdOf(el);
    if (id) found.set(id, el);
  }
  return found;
}

/** A body can only be read as one of a whole page: here it is called "main". */
function tagsOf(el: Element): [string, string] {
  const [start, end = ''] = markupOf(el.cloneNode(false) as Element).split(/(?=<\/[^>]*>$)/);
  return el.localName === 'body' ? [start!.replace('body', 'main'), '</main>'] : [start!, end];
}

function asBody(main: Element): Element {
  const body = main.ownerDocument.createElement('body');
  for (const { name, value } of main.attributes) body.setAttribute(name, value);
  body.append(...main.childNodes);
  return body;
}

function bareTag(el: Element): string {
  return tagsOf(el)[0].replace(ID_IN_TAG, '');
}

function markupOfNode(node: Node): string {
  const holder = node.ownerDocument!.createElement('i');
  holder.append(node.cloneNode());
  return holder.innerHTML;
}
