// What a drag inside the drive carries: the paths of the items. A selected item takes the whole selection along.

import type { DragEvent } from 'react';
import type { DriveItem } from '../model/drive-item.ts';

/** The type under which a dragged item's path travels. */
export const DRAGGED_PATH = 'application/x-lumivex-path';
/** The paths of all dragged items, one a line. */
const DRAGGED_PATHS = 'application/x-lumivex-paths';

export function startDrag(event: DragEvent, item: DriveItem, selection: ReadonlySet<string>): void {
  const paths = selection.has(item.path) ? [...selection] : [item.path];
  event.dataTransfer.setData(DRAGGED_PATH, item.path);
  event.dataTransfer.setData(DRAGGED_PATHS, paths.join('\n'));
  event.dataTransfer.effectAllowed = 'move';
  if (paths.length > 1) showCount(event, paths.length);
}

/** Readable only when the items are dropped. */
export function draggedPaths(event: DragEvent): string[] {
  const all = event.dataTransfer.getData(DRAGGED_PATHS) || event.dataTransfer.getData(DRAGGED_PATH);
  return all.split('\n').filter(Boolean);
}

/** Does the drag come from a list of the drive? */
export function isItemDrag(event: DragEvent): boolean {
  return event.dataTransfer.types.includes(DRAGGED_PATH);
}

/** Several items travel as their number. The browser takes its picture of it at once. */
function showCount(event: DragEvent, count: number): void {
  const badge = document.createElement('div');
  badge.className = 'db-drag-count';
  badge.textContent = String(count);
  document.body.append(badge);
  event.dataTransfer.setDragImage(badge, 18, 18);
  setTimeout(() => badge.remove());
}
