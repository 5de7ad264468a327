// Objects that people play with (a game, a quiz) change while they are played. Afterwards they go back to how they
// were, but stay where and how large they are now.
import { soleHolder } from './id-index.ts';
import { beforeChange } from './source-text.ts';

/** Each snapshot is an element's id and the element as it was. Answers how many were put back. */
export function restorePlayObjects(copy: Document, snapshots: Iterable<readonly [string, Element]>): number {
  let restored = 0;
  for (const [id, was] of snapshots) {
    const el = soleHolder(copy, id);
    if (!el || el === was || el.isEqualNode(was)) continue;
    beforeChange(copy);
    const placement = PLACEMENT.map((name) => [name, el.getAttribute(name)] as const);
    for (const name of el.getAttributeNames()) el.removeAttribute(name);
    for (const { name, value } of was.attributes) if (!PLACEMENT.includes(name)) el.setAttribute(name, value);
    for (const [name, value] of placement) if (value !== null) el.setAttribute(name, value);
    el.replaceChildren(...[...was.childNodes].map((node) => copy.importNode(node, true)));
    restored++;
  }
  return restored;
}

/** What a person changes by moving or sizing an object. */
const PLACEMENT = ['style', 'width', 'height', 'data-lx-flow', 'data-lx-group'];
