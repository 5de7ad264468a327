/**
 * Placeholders for elements of the live page in a newer version of it. Where one stands, the live element goes on as it
 * is, with all that a script has drawn in it.
 */
const TAG = 'lx-left-alone';

export function standInFor(live: Element, doc: Document): Element {
  const standIn = doc.createElement(TAG);
  standIn.setAttribute('n', String(left.push(live) - 1));
  return standIn;
}

/** The live element for which a node of the newer version stands, if it does. */
export function leftAlone(node: Node): Element | null {
  return node instanceof Element && node.localName === TAG ? left[Number(node.getAttribute('n'))]! : null;
}

/** Puts the live elements into a part of the newer version that comes into the page whole. */
export function takeInLeftAlone(part: Node): void {
  if (!left.length || !(part instanceof Element)) return;
  for (const standIn of part.querySelectorAll(TAG)) standIn.replaceWith(leftAlone(standIn)!);
}

export function forgetLeftAlone(): void {
  left = [];
}

let left: Element[] = [];
