// Where an element stands in its document, and the id that follows from it. The frame and the shell mark the same
// unmarked page, each on its own, and must arrive at the same ids: so what the runtime added does not count.
import { FIRST_FACTOR, FIRST_HASH, hashName, SECOND_FACTOR, SECOND_HASH } from '#shared/text/content-hash.ts';
import { authoredChildren, authoredParent } from './authored-tree.ts';

/**
 * A function that gives an element's path, such as `BODY1/DIV2/P1` for the first paragraph of the body's second
 * division; the root has the empty path. Paths are remembered: ask for a new function after changing the document.
 */
export function pathOfFor(_doc: Document): (el: Element) => string {
  const steps = new Map<Element, string>();
  const paths = new Map<Element, string>();

  function stepOf(el: Element, parent: Element): string {
    if (!steps.has(el)) {
      const seen = new Map<string, number>();
      for (const child of authoredChildren(parent)) {
        const nth = (seen.get(child.tagName) ?? 0) + 1;
        seen.set(child.tagName, nth);
        steps.set(child, child.tagName + nth);
      }
    }
    return steps.get(el) ?? el.tagName;
  }

  return function pathOf(el: Element): string {
    const known = paths.get(el);
    if (known !== undefined) return known;
    const parent = authoredParent(el);
    let path = '';
    if (parent) {
      const above = pathOf(parent);
      const step = stepOf(el, parent);
      path = above ? `${above}/${step}` : step;
    }
    paths.set(el, path);
    return path;
  };
}

/**
 * The same ids for whoever walks the page from above: a place knows its children's places, in the order in which it is
 * asked for them. Many times faster than finding each element's way up.
 */
export class IdPlace {
  /** Two places with different ones have different ids. */
  readonly first: number;
  private readonly second: number;
  /** The last child's tag name, how many have had it so far, and the same for the tag names before it. */
  private tagName = '';
  private nth = 0;
  private seen: Map<string, number> | null = null;
  /** The path of such a child but for its number. */
  private tag: IdPlace | null = null;

  /** The hashes of a path, and what it goes on with. One loop for both: most pages are through before it is compiled. */
  private constructor(first: number, second: number, text: string) {
    let one = first;
    let other = second;
    for (let i = 0; i < text.length; i++) {
      const unit = text.charCodeAt(i);
      one = Math.imul(one ^ unit, FIRST_FACTOR);
      other = Math.imul(other ^ unit, SECOND_FACTOR);
    }
    this.first = one;
    this.second = other;
  }

  static of(el: Element): IdPlace {
    return new IdPlace(FIRST_HASH, SECOND_HASH, pathOfFor(el.ownerDocument)(el));
  }

  /** To be asked once for each authored child, those without an id included. */
  next(child: Element): IdPlace {
    const { tagName } = child;
    if (tagName !== this.tagName) {
      if (this.tagName) (this.seen ??= new Map()).set(this.tagName, this.nth);
      this.nth = this.seen?.get(tagName) ?? 0;
      this.tagName = tagName;
      this.tag = new IdPlace(this.first, this.second, `/${tagName}`);
    }
    return new IdPlace(this.tag!.first, this.tag!.second, String(++this.nth));
  }

  id(salt = 0): string {
    const { first, second } = new IdPlace(this.first, this.second, `|${salt}`);
    return hashName('e', first, second);
  }
}
