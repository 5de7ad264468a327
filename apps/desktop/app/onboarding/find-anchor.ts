// The control that a guide speaks of, as it stands on the screen.

const SMALLEST_PX = 8;

/** The first of that `data-guide` name that can be seen. */
export function findAnchor(name: string): HTMLElement | null {
  const found = document.querySelectorAll<HTMLElement>(`[data-guide="${CSS.escape(name)}"]`);
  return [...found].find(isSeen) ?? null;
}

function isSeen(element: HTMLElement): boolean {
  const { width, height, left, right, top, bottom } = element.getBoundingClientRect();
  const isInWindow = right > 0 && bottom > 0 && left < innerWidth && top < innerHeight;
  return width >= SMALLEST_PX && height >= SMALLEST_PX && isInWindow;
}
