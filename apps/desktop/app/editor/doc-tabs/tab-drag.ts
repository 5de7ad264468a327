// A tab is dragged to another place among the tabs.
import { type DragEvent, useRef, useState } from 'react';
import { endOfFamily } from '#shared/documents/document-tabs.ts';
import { placeToDrop, tabKey } from './tab-order.ts';
import type { DocTabEntry } from './tab-outline.ts';

export interface TabDragProps {
  draggable: boolean;
  onDragStart(event: DragEvent): void;
  onDragOver(event: DragEvent<HTMLElement>): void;
  onDragEnd(): void;
  onDrop(event: DragEvent): void;
}

/**
 * Built anew in each drawing; only the dragged key and the landing place last from one to the
 * next.
 */
interface TabDrag {
  /** On which side of a tab the dragged one would land. */
  sideAt(index: number): 'before' | 'after' | undefined;
  propsOf(index: number, name: string, draggable: boolean): TabDragProps;
}

/** `placeOf` answers where the tab with a key is by now; -1 once it is gone. */
export function useTabDrag(
  tabs: readonly DocTabEntry[],
  placeOf: (key: string) => number,
  onMove: (from: number, to: number) => void,
): TabDrag {
  // The index in front of which the tab would land; the number of tabs stands for behind the last.
  const [dropAt, setDropAt] = useState<number | null>(null);
  // A key, as tabs may change during the drag. Null also while something from elsewhere is dragged
  // over.
  const dragged = useRef<string | null>(null);
  const levels = tabs.map(({ level }) => level);
  const end = () => {
    dragged.current = null;
    setDropAt(null);
  };
  return {
    sideAt(index) {
      if (dropAt === index) return 'before';
      // No row has that index, so the last one shows it on its other side.
      return dropAt === tabs.length && index === tabs.length - 1 ? 'after' : undefined;
    },
    propsOf: (index, name, draggable) => ({
      draggable,
      onDragStart(event) {
        dragged.current = tabKey(tabs, index);
        event.dataTransfer.effectAllowed = 'move';
        event.dataTransfer.setData('text/plain', name);
      },
      onDragOver(event) {
        // Without `preventDefault` the browser allows no drop, so foreign things are refused.
        if (dragged.current === null) return;
        event.preventDefault();
        const { top, height } = event.currentTarget.getBoundingClientRect();
        // With levels 0, 1, 0 the upper half of the first tab means 0, the lower half 2: behind
        // its sub-tab, not between them.
        const place = event.clientY < top + height / 2 ? index : endOfFamily(levels, index);
        setDropAt(placeToDrop(levels, place, levels[placeOf(dragged.current)] ?? 0));
      },
      onDragEnd: end,
      onDrop(event) {
        event.preventDefault();
        // Looked up again; a tab deleted meanwhile gives -1 and is not moved.
        const from = dragged.current === null ? -1 : placeOf(dragged.current);
        if (from >= 0 && dropAt !== null) onMove(from, dropAt);
        end();
      },
    }),
  };
}
