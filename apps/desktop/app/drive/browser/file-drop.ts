// Files that are dragged in from the desktop, over the whole of a screen. A row or card that takes them itself has the
// first say.

import { type DragEvent, useState } from 'react';
import { isItemDrag } from './dragging.ts';

export interface FileDropArea {
  isOver: boolean;
  handlers: {
    onDragOver(event: DragEvent): void;
    onDragLeave(event: DragEvent): void;
    onDrop(event: DragEvent): void;
  };
}

/** Without `drop`, nothing is taken. */
export function useFileDrop(drop: ((dropped: DataTransfer) => void) | undefined): FileDropArea {
  const [isOver, setOver] = useState(false);
  return {
    isOver: isOver && drop !== undefined,
    handlers: {
      onDragOver(event) {
        if (!drop || !carriesFiles(event)) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'copy';
        setOver(true);
      },
      onDragLeave(event) {
        const { currentTarget, relatedTarget } = event;
        if (!currentTarget.contains(relatedTarget as Node | null)) setOver(false);
      },
      onDrop(event) {
        setOver(false);
        if (!drop || event.defaultPrevented || !carriesFiles(event)) return;
        event.preventDefault();
        drop(event.dataTransfer);
      },
    },
  };
}

/** An item of the drive that is dragged by its picture carries that, too. */
function carriesFiles(event: DragEvent): boolean {
  return event.dataTransfer.types.includes('Files') && !isItemDrag(event);
}
