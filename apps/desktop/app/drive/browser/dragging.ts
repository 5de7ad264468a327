// What a drag inside the drive carries: the paths of the items. A selected item takes the whole selection along.

import type { DragEvent } from 'react';
import { forget, store, storedTexts } from '../../core/host/device-storage.ts';
import type { DriveItem } from '../model/drive-item.ts';

/** The type under which a dragged item's path travels. */
export const DRAGGED_PATH = 'application/x-lumivex-path';
/** The paths of all dragged items, one a line. */
const DRAGGED_PATHS = 'application/x-lumivex-paths';

/** What has begun to be dragged in the app, in any of its windows: any page can put paths into a drag of its own. */
const UNDER_WAY = 'lx_dragged';
let begunHere: readonly string[] = [];

export function startDrag(event: DragEvent, item: DriveItem, selection: ReadonlySet<string>): void {
  const paths = selection.has(item.path) ? [...selection] : [item.path];
  event.dataTransfer.setData(DRAGGED_PATH, item.path);
  event.dataTransfer.setData(DRAGGED_PATHS, paths.join('\n'));
  event.dataTransfer.effectAllowed = 'move';
  noteDrag(event, paths);
  if (paths.length > 1) showCount(event, paths.length);
}

/** Until the drag ends, these paths may be dropped. */
export function noteDrag({ currentTarget }: DragEvent, paths: readonly string[]): void {
  begunHere = paths;
  store(UNDER_WAY, JSON.stringify(paths));
  const over = new AbortController();
  const end = () => {
    over.abort();
    begunHere = [];
    forget(UNDER_WAY);
  };
  currentTarget.addEventListener('dragend', end, { signal: over.signal });
  // What has moved may be gone from its list, and hears of no end.
  const seeEnd = (event: PointerEvent) => event.buttons === 0 && end();
  window.addEventListener('pointermove', seeEnd, { capture: true, signal: over.signal });
}

/** Readable only when the items are dropped. */
export function draggedPaths({ dataTransfer }: DragEvent): string[] {
  const underWay = new Set([...begunHere, ...storedTexts(UNDER_WAY)]);
  const all = dataTransfer.getData(DRAGGED_PATHS) || dataTransfer.getData(DRAGGED_PATH);
  return all.split('\n').filter((path) => underWay.has(path));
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
