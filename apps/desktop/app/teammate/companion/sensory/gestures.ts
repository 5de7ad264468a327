// Which presses let a page make sounds. Browsers count a mouse when it goes down, and a finger when it is lifted.

/** With these a press is over. */
export const RELEASES: ReadonlySet<string> = new Set(['pointerup', 'mouseup', 'touchend', 'keyup', 'click']);

/** All that the kit listens to. */
export const GESTURES = ['keydown', 'keyup', 'mousedown', 'pointerup', 'touchend', 'click'] as const;

export function isActivation(
  event: Pick<Event, 'type' | 'isTrusted'> & { key?: string; pointerType?: string },
  activation?: { isActive?: boolean } | null,
): boolean {
  if (!event.isTrusted) return false;
  if (typeof activation?.isActive === 'boolean') return activation.isActive;
  const { type, key, pointerType } = event;
  if (type === 'keydown') return key !== 'Escape';
  if (type === 'pointerup') return pointerType !== 'mouse';
  return type === 'mousedown' || type === 'touchend';
}
