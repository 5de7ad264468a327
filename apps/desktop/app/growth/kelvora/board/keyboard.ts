// The keys of the board. A drawer and the palette are dialogs, and take their own Escape before it gets here.
import { useEffect, useRef } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';

export interface BoardKeys {
  togglePalette(): void;
  /** False while the palette or a drawer is open, and in the other views. */
  isBoard: boolean;
  /** Null while none is open. */
  closeReading: (() => void) | null;
  /** The ids of what the board shows, in its order. */
  shown(): readonly string[];
  current(): string | null;
  pick(id: string): void;
}

/** The one after or before it, from the last to the first and back. Null when there is none. */
export function neighbour(ids: readonly string[], current: string | null, step: 1 | -1): string | null {
  const at = current === null ? -1 : ids.indexOf(current);
  if (at < 0) return ids.at(step > 0 ? 0 : -1) ?? null;
  return ids[(at + step + ids.length) % ids.length]!;
}

/** Where the arrows mean something else. */
const OWN_ARROWS =
  'input, textarea, select, [contenteditable], [role="menu"], [role="listbox"], [aria-modal="true"], .kl-light-pop, .kl-light-reading';

export function useBoardKeys(keys: BoardKeys): void {
  const latest = useRef(keys);
  latest.current = keys;
  useEffect(() => {
    const press = (event: KeyboardEvent): void => {
      const { togglePalette, isBoard, closeReading, shown, current, pick } = latest.current;
      const key = keyOf(event);
      if ((event.metaKey || event.ctrlKey) && key?.toLowerCase() === 'k') {
        event.preventDefault();
        togglePalette();
      } else if (key === 'Escape' && closeReading && !event.defaultPrevented) {
        // A popover that is open as well leaves a taken key alone.
        event.preventDefault();
        closeReading();
      } else if (isBoard && (key === 'ArrowDown' || key === 'ArrowUp') && !hasModifier(event)) {
        if (event.target instanceof Element && event.target.closest(OWN_ARROWS)) return;
        const next = neighbour(shown(), current(), key === 'ArrowDown' ? 1 : -1);
        if (next === null) return;
        event.preventDefault();
        pick(next);
      }
    };
    document.addEventListener('keydown', press);
    return () => document.removeEventListener('keydown', press);
  }, []);
}

function hasModifier({ altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): boolean {
  return altKey || ctrlKey || metaKey || shiftKey;
}
