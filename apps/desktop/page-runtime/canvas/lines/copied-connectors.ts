/** Lines that were copied with the boxes they join hold on to the copies of those boxes. */
import { LINE_ATTRS, readPoint, writePoint } from '#shared/page/format/drawing-values.ts';

/** A pasted element with the id that its original had. */
export interface CopiedElement {
  element: Element;
  oldId: string;
}

/** An end whose box was not copied stays where it is and follows nothing any more. */
export function rebindCopiedConnectors(
  roots: readonly Element[],
  known: readonly CopiedElement[],
  idOf: (el: Element) => string,
): void {
  const copies = new Map(known.map(({ element, oldId }) => [oldId, element]));
  for (const root of roots) {
    for (const line of [root, ...root.querySelectorAll(`[${LINE_ATTRS.kind}]`)]) {
      if (!line.hasAttribute(LINE_ATTRS.kind)) continue;
      for (const name of [LINE_ATTRS.fromEl, LINE_ATTRS.toEl]) {
        const oldId = line.getAttribute(name);
        const copy = oldId ? copies.get(oldId) : undefined;
        if (copy) line.setAttribute(name, idOf(copy));
        else line.removeAttribute(name);
      }
    }
  }
}

/** Moves both ends with their box, in percent of the canvas. They stay bound to what they join. */
export function translateEnds(line: Element, dx: number, dy: number): void {
  for (const name of [LINE_ATTRS.from, LINE_ATTRS.to]) {
    const at = readPoint(line.getAttribute(name));
    if (at) line.setAttribute(name, writePoint({ x: at.x + dx, y: at.y + dy }));
  }
}
