// The levels of zoom, in percent, and how keys, wheels and typed figures move between them.

export const SMALLEST_ZOOM = 25;
export const LARGEST_ZOOM = 400;

/** Offered in the menu. */
export const MENU_LEVELS = [50, 75, 100, 125, 150, 200] as const;

const STEPS = [25, 33, 50, 67, 75, 80, 90, 100, 110, 125, 150, 175, 200, 250, 300, 400];

export function heldZoom(percent: number): number {
  return Math.min(Math.max(percent, SMALLEST_ZOOM), LARGEST_ZOOM);
}

/** The next step in a direction. A level so near to a step that both read the same counts as that step. */
export function steppedZoom(percent: number, direction: 'in' | 'out'): number {
  const now = Math.round(percent);
  const next = direction === 'in' ? STEPS.find((step) => step > now) : STEPS.findLast((step) => step < now);
  return next ?? heldZoom(percent);
}

/** A wheel gives few large turns, a trackpad many small ones: one turn never goes further than a quarter. */
export function wheeledZoom(
  percent: number,
  { deltaY, deltaMode }: { deltaY: number; deltaMode: number },
): number {
  const turn = deltaMode === 0 ? deltaY : deltaY * 16;
  return heldZoom(percent * Math.exp(-Math.max(-22, Math.min(turn, 22)) / 100));
}

/** The level that a person typed; null for anything but a figure. */
export function typedZoom(typed: string): number | null {
  const percent = Number.parseFloat(typed.replace(',', '.'));
  return percent > 0 ? heldZoom(Math.round(percent)) : null;
}
