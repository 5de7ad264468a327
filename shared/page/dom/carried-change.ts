// Where a page's scripts draw, the page stands there twice: as its file has it, and as it is shown, with lists filled, marks put around
// words and paragraphs taken elsewhere. A change that somebody has made in one of the two is made in the other here. Elements are known by
// their ids, and words are merged; what only one of the two has stays there.
import { mergeMarkup } from '../../text/markup-merge.ts';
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
  /** What has left the page, by its id: as it was there, and as it was shown. */
  left?: Map<string, { there: Element; shown: Element }>;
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
  return changed;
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
  readonly #was: ReadonlyMap<string, Element>;
  readonly #is: ReadonlyMap<string, Element>;
  /** The start tags of what only this page has: whoever parts a line may have parted one of them. */
  readonly #drawn: ReadonlySet<string>;
  /** What is changed by itself, as the other page has it elsewhere. */
  readonly #apart = new Set<Element>();

  constructor(before: Element, now: Element, page: OtherPage, there: Element | null) {
    [this.#before, this.#now, this.#page, this.#there] = [before, now, page, there];
    [this.#was, this.#is] = [byId(before), byId(now)];
    this.#drawn = new Set([...this.#was].flatMap(([id, el]) => (page.find(id) ? [] : bareTag(el))));
  }

  carry(): Element[] | null {
    const parts: Part[] = this.#there ? [{ there: this.#there, old: this.#before, next: [this.#now] }] : [];
    for (const [id, el] of this.#is) {
      const [old, there] = [this.#was.get(id), this.#page.find(id)];
      if (!old || !there || el === this.#now || !this.#isElsewhere(el, there)) continue;
      const next = this.#withNewBeside(el);
      parts.push({ there, old, next });
      for (const each of [old, ...next]) this.#apart.add(each);
    }
    const gone = new Map([...this.#was].filter(([id]) => !this.#is.has(id) && this.#page.find(id)));
    if (!parts.length && !gone.size) return null;
    for (const [id, shown] of gone) {
      if (gone.has(elementIdOf(shown.parentElement!) ?? '')) continue;
      const there = this.#page.find(id)!;
      // What it holds there is shown elsewhere, and stays.
      for (const [inner, el] of byId(there))
        if (this.#is.has(inner) && !shown.contains(this.#was.get(inner)!)) there.before(el);
      const { left } = this.#page;
      left?.set(id, { there: this.#page.read(there), shown });
      if (left && left.size > MOST_LEFT) left.delete(left.keys().next().value!);
    }
    const changed = parts
      .filter(({ old, next }) => next.length > 1 || !old.isEqualNode(next[0]!))
      .flatMap((part) => this.#merge(part));
    for (const id of gone.keys()) {
      const el = this.#page.find(id);
      if (!el?.parentElement) continue;
      changed.push(el.parentElement);
      el.remove();
    }
    return changed;
  }

  #merge({ there, old, next }: Part): Element[] {
    const copy = this.#page.read(there);
    const write = (side: Side, els: readonly Element[]) =>
      `<div>${els.map((el) => this.#element(el, side, false)).join('')}</div>`;
    const [source, before, now] = [write('there', [copy]), write('before', [old]), write('now', next)];
    const made = parsed(mergeMarkup(before, now, source)?.html) ?? parsed(now);
    if (!made) return [];
    this.#fill(made, there, copy);
    const [only, ...more] = made.children;
    const parent = there.parentElement;
    if (!more.length) {
      const here = this.#page.write(there, there.localName === 'body' ? asBody(only!) : only!);
      return [parent && bareTag(here) !== bareTag(copy) ? parent : here];
    }
    // Words may have gone from one to the other, and whoever writes there goes along.
    const around = this.#page.read(parent!);
    byId(around)
      .get(elementIdOf(there)!)!
      .replaceWith(...made.childNodes);
    return [this.#page.write(parent!, around)];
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
    if (this.#apart.has(node)) return '';
    const id = elementIdOf(node);
    if (!id) return this.#element(node, side, isInLine);
    const [old, next] = [this.#was.get(id), this.#is.get(id)];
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
    return side === 'now' && !old!.isEqualNode(next!) ? this.#element(node, side, false) : '';
  }

  #element(el: Element, side: Side, isInLine: boolean): string {
    const [start, end] = tagsOf(el);
    return start + this.#inner(el, side, isInLine || LINE.test(el.localName)) + end;
  }

  #inner(el: Element, side: Side, isInLine: boolean): string {
    if (UNIDENTIFIED_ELEMENTS.has(el.localName)) return el.innerHTML;
    return Array.from(el.childNodes, (node) => this.#node(node, side, isInLine)).join('');
  }

  /** What comes back is as it was in the page, with what has been changed in it since. */
  #comeBack(id: string, now: Element): Element | null {
    const left = this.#page.left?.get(id);
    if (!left) return null;
    const there = copyOf(left.there);
    const inside = byId(there);
    carryChange(left.shown, now, { find: (id) => inside.get(id), read: copyOf, write: becomeLike }, there);
    return there;
  }

  /** The other page has it, but not in what holds it here. */
  #isElsewhere(el: Element, there: Element): boolean {
    for (let around = el.parentElement; around; around = around.parentElement) {
      const holder = around === this.#now ? this.#there : this.#page.find(elementIdOf(around) ?? '');
      if (holder) return !holder.contains(there);
    }
    return true;
  }

  /** With what is new behind it, and before it where nothing else is. */
  #withNewBeside(el: Element): Element[] {
    const siblings = [...el.parentElement!.children];
    const isNew = (one: Element) => {
      const id = elementIdOf(one);
      return id !== null && !this.#was.has(id) && !this.#page.find(id);
    };
    const at = siblings.indexOf(el);
    const end = siblings.findIndex((one, place) => place > at && !isNew(one));
    const start = siblings.slice(0, at).every(isNew) ? 0 : at;
    return siblings.slice(start, end < 0 ? undefined : end);
  }
}

/** What a script has put around some of the words in these holds words of the file. */
const LINE = /^(?:p|h[1-6]|li|blockquote|pre|td|th|figcaption|summary|button|label|dt|dd|a)$/;
/** Stands where a drawn element begins or ends among words. */
const EDGE = '\u0002';
const MARK = /^at:(.+)$/;
/** There may be pictures among them. */
const MOST_LEFT = 500;

const copyOf = (el: Element) => el.cloneNode(true) as Element;

function parsed(markup: string | undefined): Element | null {
  const written = markup?.replaceAll(EDGE, '');
  const el = written ? oneElement(inertDocument(), written) : null;
  return el && markupOf(el) === written ? el : null;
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
