/** The caret position nearest to a point of the window, as a collapsed range; null where no text is near. */
export function caretRangeAtPoint(x: number, y: number): Range | null {
  try {
    const place = document.caretPositionFromPoint(x, y);
    if (!place) return null;
    const range = document.createRange();
    range.setStart(place.offsetNode, place.offset);
    return range;
  } catch {
    return null;
  }
}
