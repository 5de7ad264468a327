// An operation on a page whose scripts draw, made in the page as its file has it.
import type { EditOp } from '../edit-operation.ts';
import { becomeLike } from './become-like.ts';
import { carryChange, type OtherPage } from './carried-change.ts';
import { elementIdOf } from './id-marks.ts';
import { markupOf, oneElement } from './one-element.ts';
import { writeStyle } from './written-style.ts';

/** Answers the elements in which something is different now; null, and nothing done, where the page has no place for it. */
export function carryOperation(
  op: EditOp,
  page: Document,
  find: OtherPage['find'],
  left?: OtherPage['left'],
): Element[] | null {
  const parsed = { ...inPage(find), ...(left ? { left } : {}) };
  const el = find(op.elementId ?? '') ?? (op.elementId === 'body' ? page.body : null);
  switch (op.type) {
    case 'textEdit':
    case 'elementReplace': {
      const now = oneElement(page, op.newOuterHTML);
      const before = op.shownBefore ? oneElement(page, op.shownBefore) : null;
      if (now && before) return carryChange(before, now, parsed, el ?? null);
      if (!el || !now) return null;
      return replaced(el, now);
    }
    case 'formatChange':
    case 'elementReorder': {
      const [start, end] = tagsAround(el ?? page.createElement('div'));
      const [before, now] = [op.shownBefore, op.newInnerHTML].map((inner) =>
        inner === undefined ? null : oneElement(page, start + inner + end),
      );
      if (before && now) return carryChange(before, now, parsed, el ?? null);
      return el && now ? replaced(el, now) : null;
    }
    case 'styleChange':
      if (!el) return null;
      writeStyle(el, op.property, op.newValue);
      return [el.parentElement ?? el];
    case 'attributeChange':
      if (!el) return null;
      if (op.newValue === null) el.removeAttribute(op.attribute);
      else el.setAttribute(op.attribute, op.newValue);
      return [el.parentElement ?? el];
    default:
      return null;
  }
}

/** A page that isn't shown. */
export function inPage(find: OtherPage['find']): OtherPage {
  return {
    find,
    read: (el) => el.cloneNode(true) as Element,
    write: becomeLike,
  };
}

function replaced(el: Element, next: Element): Element[] {
  const parent = el.parentElement;
  el.replaceWith(next);
  return [parent ?? next];
}

function tagsAround(el: Element): string[] {
  return markupOf(el.cloneNode(false) as Element).split(/(?=<\/[^>]*>$)/);
}

/** Finds elements by their ids in a page that changes only in what it is told of. */
export class ElementsById {
  readonly #known = new Map<string, Element>();

  constructor(root: Element) {
    this.note(root);
  }

  readonly find: OtherPage['find'] = (id) => {
    const el = this.#known.get(id);
    return el?.isConnected ? el : null;
  };

  note(root: Element): void {
    for (const el of [root, ...root.querySelectorAll('*')]) {
      const id = elementIdOf(el);
      if (id) this.#known.set(id, el);
    }
  }
}
