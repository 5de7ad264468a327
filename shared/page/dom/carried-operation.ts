// An operation on a page whose scripts draw, made in the page as its file has it.
import type { EditOp } from '../edit-operation.ts';
import { byId, carryChange, inPage, type OtherPage } from './carried-change.ts';
import { markupOf, oneElement } from './one-element.ts';
import { writeStyle } from './written-style.ts';

/** Answers the elements in which something is different now; null, and nothing done, where the page has no place for it. */
export function carryOperation(
  op: EditOp,
  page: Document,
  find: OtherPage['find'],
  left?: OtherPage['left'],
): Element[] | null {
  const el = find(op.elementId ?? '') ?? (op.elementId === 'body' ? page.body : null);
  const parent = el?.parentElement ?? el;
  if (op.type === 'styleChange') {
    if (el) writeStyle(el, op.property, op.newValue);
  } else if (op.type === 'attributeChange') {
    if (op.newValue === null) el?.removeAttribute(op.attribute);
    else el?.setAttribute(op.attribute, op.newValue);
  } else {
    const [before, now] = sidesOf(op, el ?? page.createElement('div'));
    if (before && now)
      return carryChange(before, now, { ...inPage(find, left), sparesDrawn: op.sparesDrawn }, el);
    if (!now) return null;
    el?.replaceWith(now);
  }
  return parent && [parent];
}

/** The element before the operation, where it says that, and after it. */
function sidesOf(op: EditOp, el: Element): (Element | null)[] {
  const isInner = 'newInnerHTML' in op;
  const [start, end] = isInner ? markupOf(el.cloneNode(false) as Element).split(/(?=<\/[^>]*>$)/) : ['', ''];
  const now = isInner ? op.newInnerHTML : 'newOuterHTML' in op ? op.newOuterHTML : undefined;
  const before = 'shownBefore' in op ? op.shownBefore : undefined;
  return [before, now].map((markup) =>
    markup === undefined ? null : oneElement(el.ownerDocument, start + markup + end),
  );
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
    for (const [id, el] of byId(root)) this.#known.set(id, el);
  }
}
