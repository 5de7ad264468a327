/** Whether a point lies on words, or near enough to be meant for them. */
export function isPointOnText(x: number, y: number): boolean {
  return lineAtPoint(x, y) !== null;
}

/** The same, for the words inside an element only. */
export function onGlyphsInside(el: Element, x: number, y: number): boolean {
  const node = lineAtPoint(x, y);
  return node !== null && el.contains(node);
}

/** All of a table's cell is there for its words, also where it has none yet. */
export function cellIn(box: Element, target: Element): HTMLElement | null {
  const cell = target.closest<HTMLElement>('td, th');
  return cell && box.contains(cell) ? cell : null;
}

/** The text node with a line of words at a point, with 3 px to spare above and below and half a line beside. */
function lineAtPoint(x: number, y: number): Text | null {
  try {
    const node = document.caretPositionFromPoint(x, y)?.offsetNode;
    if (!(node instanceof Text) || !/\S/.test(node.data)) return null;
    const range = document.createRange();
    range.selectNodeContents(node);
    for (const line of range.getClientRects()) {
      const beside = Math.max(8, line.height / 2);
      const isBeside = x >= line.left - beside && x <= line.right + beside;
      if (isBeside && y >= line.top - 3 && y <= line.bottom + 3) return node;
    }
    return null;
  } catch {
    return null;
  }
}
