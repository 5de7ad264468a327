// Where an element stands in its document, and the id that follows from it. The frame and the shell mark the same
// unmarked page, each on its own, and must arrive at the same ids: so what the runtime added does not count.
import { firstHash, hashName, secondHash } from '#shared/text/content-hash.ts';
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
  private readonly first: number;
  private readonly second: number;
  /** The last child's tag name, how many have had it so far, and the same for the tag names before it. */
  private tagName = '';
  private nth = 0;
  private seen: Map<string, number> | null = null;
  /** The path of such a child but for its number. */
  private tagFirst = 0;
  private tagSecond = 0;

  private constructor(first: number, second: number) {
    this.first = first;
    this.second = second;
  }

  static of(el: Element): IdPlace {
    const path = pathOfFor(el.ownerDocument)(el);
    return new IdPlace(firstHash(path), secondHash(path));
  }

  /** To be asked once for each authored child, those without an id included. */
  next(child: Element): IdPlace {
    const { tagName } = child;
    if (tagName !== this.tagName) {
      if (this.tagName) (this.seen ??= new Map()).set(this.tagName, this.nth);
      this.nth = this.seen?.get(tagName) ?? 0;
      this.tagName = tagName;
      const step = `/${tagName}`;
      this.tagFirst = firstHash(step, this.first);
      this.tagSecond = secondHash(step, this.second);
    }
    const nth = String(++this.nth);
    return new IdPlace(firstHash(nth, this.tagFirst), secondHash(nth, this.tagSecond));
  }

  id(salt = 0): string {
    const end = `|${salt}`;
    return hashName('e', firstHash(end, this.first), secondHash(end, this.second));
  }
}
