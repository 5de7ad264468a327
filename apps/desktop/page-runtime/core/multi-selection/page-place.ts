/** Puts marks of the runtime over boxes of the page, so that they scroll with the page. */

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/**
 * Answers a function that places a mark, a child of the body, over a box in viewport pixels, so many pixels larger on
 * every side. Measure all boxes before placing the first mark, or the page is laid out again for each.
 */
export function pagePlacer(): (mark: HTMLElement, box: Box, grow: number) => void {
  const origin = pageOrigin();
  return (mark, { left, top, width, height }, grow) => {
    mark.style.left = `${left - origin.x - grow}px`;
    mark.style.top = `${top - origin.y - grow}px`;
    mark.style.width = `${Math.max(2, width + 2 * grow)}px`;
    mark.style.height = `${Math.max(2, height + 2 * grow)}px`;
  };
}

/** Where the page's own pixels begin in the viewport: at the body, when the page has made that a place to stand in. */
function pageOrigin(): { x: number; y: number } {
  const { position, transform } = getComputedStyle(document.body);
  if (position === 'static' && transform === 'none') return { x: -scrollX, y: -scrollY };
  const { left, top } = document.body.getBoundingClientRect();
  return { x: left + document.body.clientLeft, y: top + document.body.clientTop };
}
