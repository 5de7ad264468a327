// Whoever goes through the drive by keyboard never falls out of the list: in a folder that was opened they are at its first
// item, back from a folder or a page at the one that they had opened, and after an item was renamed, moved or deleted at it or
// at the one that has taken its place. Where nothing has the keyboard, as after a start or once the row that had it is scrolled away, the
// down arrow leads in, and the other keys do what they do in the list.
import {
  type RefObject,
  type KeyboardEvent as RowKeyEvent,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react';
import { isInside } from '#shared/files/drive-path.ts';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { isDialogOpen, setListBelow } from '../../core/kit/dialogs/keyboard-place.ts';
import { takeOfferedUndo } from '../../core/kit/notices/notices.ts';
import type { DriveItem } from '../model/drive-item.ts';

/** Where a key was last pressed, until the pointer is used. It outlives the list: a page may be open meanwhile. */
interface Held {
  /** The folder, or the destination. */
  place: string;
  path: string;
  index: number;
}

let held: Held | null = null;

/** `items` are those listed at `place`, drawn in `list`. `onFreeKey` stays the same function. What it answers is told of each key in the list and above it. */
export function useListKeyboard(
  list: RefObject<HTMLElement | null>,
  place: string,
  items: readonly DriveItem[],
  onFreeKey: (event: KeyboardEvent) => void,
): (event: RowKeyEvent<HTMLElement>) => void {
  const before = useRef({ place, items });
  const goOn = useCallback((): void => {
    const isFree = !document.activeElement || document.activeElement === document.body;
    if (!held || !isFree || isDialogOpen()) return;
    const last = before.current;
    const index = nextIndex(held, place, items, last.items);
    const view = list.current;
    if (!view) return;
    if (!items[index]) {
      // The last item has gone, or there was none: what stands here instead is read out, and leads on.
      view.querySelector<HTMLElement>('.db-empty, button')?.focus();
      return;
    }
    // Whoever reads a list isn't taken away from there when it changes.
    const isOther = held.place !== place || last.place !== place;
    const hasCome = isOther || last.items === items || last.items.length === 0;
    // What was pressed stays known: on the way back, the place above may be shown for a moment.
    goToRow(view, items[index].path, hasCome ? index / items.length : null);
  }, [list, place, items]);
  useLayoutEffect(() => {
    goOn();
    before.current = { place, items };
  }, [goOn, place, items]);
  useEffect(() => setListBelow(goOn), [goOn]);
  useEffect(() => {
    const comeIn = (event: KeyboardEvent): void => {
      if (document.activeElement !== document.body || isDialogOpen()) return;
      if (event.defaultPrevented || !list.current) return;
      const isHeld = event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
      const row = event.key === 'ArrowDown' && !isHeld ? firstSeenRow(list.current) : undefined;
      row?.focus();
      if (row) event.preventDefault();
      else onFreeKey(event);
    };
    window.addEventListener('keydown', comeIn);
    return () => window.removeEventListener('keydown', comeIn);
  }, [list, onFreeKey]);
  return ({ target, currentTarget }) => {
    if (!(target instanceof Element) || !currentTarget.contains(target)) return;
    for (const use of ['pointerdown', 'wheel'])
      document.addEventListener(use, forget, { capture: true, once: true, passive: true });
    const path = target.closest<HTMLElement>('[data-drive-row]')?.dataset.path ?? '';
    held = {
      place,
      path,
      index: Math.max(
        0,
        items.findIndex((item) => item.path === path),
      ),
    };
  };
}

/** Ctrl+Z, while a message offers to take something back. */
export function isTakenBack(
  event: Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'shiftKey'>,
): boolean {
  const isUndo = commandLetter(event) === 'z' && (event.ctrlKey || event.metaKey) && !event.shiftKey;
  return isUndo && takeOfferedUndo();
}

function forget(): void {
  held = null;
}

function firstSeenRow(view: HTMLElement): HTMLElement | undefined {
  const { top } = view.getBoundingClientRect();
  return [...view.querySelectorAll<HTMLElement>('[data-drive-row]')].find((row) => {
    const box = row.getBoundingClientRect();
    return box.height > 0 && box.top >= top;
  });
}

/** Of a long list, only what is near the view is drawn. `share` of the items stand above this one; null: it isn't scrolled to. */
function goToRow(view: HTMLElement, path: string, share: number | null): void {
  const rowNow = () => view.querySelector<HTMLElement>(`[data-path="${CSS.escape(path)}"]`);
  const row = rowNow();
  row?.focus();
  if (row || share === null) return;
  const beyondTop = view.scrollHeight * share - view.scrollTop;
  if (beyondTop < 0 || beyondTop > view.clientHeight) view.scrollTop += beyondTop - view.clientHeight / 2;
  const drawn = new MutationObserver(() => {
    const isFree = document.activeElement === document.body;
    if (isFree && held) rowNow()?.focus();
    if (!isFree || !held || rowNow()) drawn.disconnect();
  });
  drawn.observe(view, { childList: true, subtree: true });
}

/** Which of the items has the keyboard next. `before` are those that were listed when it was lost. */
export function nextIndex(
  last: Held,
  place: string,
  items: readonly Pick<DriveItem, 'path'>[],
  before: readonly Pick<DriveItem, 'path'>[],
): number {
  const same = items.findIndex(({ path }) => path === last.path);
  if (same >= 0) return same;
  if (last.place !== place) {
    return Math.max(
      0,
      items.findIndex(({ path }) => isInside(last.place, path)),
    );
  }
  const known = new Set(before.map(({ path }) => path));
  const added = known.has(last.path) ? items.filter(({ path }) => !known.has(path)) : [];
  // Under another name.
  if (added.length === 1) return items.indexOf(added[0]!);
  return Math.min(last.index, items.length - 1);
}
