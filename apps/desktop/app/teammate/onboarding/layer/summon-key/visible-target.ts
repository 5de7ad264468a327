// Beside what a tip of the first run stands: the person's folders, or else the settings.
const TARGETS = ['teammate-tab-shared', 'teammate-settings-open'];

/** Null while neither is in sight. */
export function visibleTarget(): HTMLElement | null {
  if (typeof document === 'undefined') return null;
  const found = TARGETS.map((id) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`));
  return found.find((element) => element && isInSight(element)) ?? null;
}

function isInSight(element: HTMLElement): boolean {
  const { width, height, top, bottom, left, right } = element.getBoundingClientRect();
  const isInWindow = bottom > 0 && right > 0 && top < innerHeight && left < innerWidth;
  return width > 0 && height > 0 && isInWindow && element.offsetParent !== null;
}
