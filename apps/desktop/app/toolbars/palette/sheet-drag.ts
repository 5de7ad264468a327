// A floating sheet is moved by its head. Enough of it always stays in the window to take hold of it again.
import { type CSSProperties, type PointerEvent, type RefObject, useEffect, useRef, useState } from 'react';

interface Offset {
  x: number;
  y: number;
}

export interface SheetDrag {
  onPointerDown?(event: PointerEvent): void;
  dragging: boolean;
  style: CSSProperties | undefined;
}

const CONTROLS = 'button, input, textarea, select, a';
/** So much of its width stays in sight, in pixels. */
const KEPT = 120;

export function useSheetDrag(sheet: RefObject<HTMLElement | null>, isOn: boolean): SheetDrag {
  const [offset, setOffset] = useState<Offset>({ x: 0, y: 0 });
  const [dragging, setDragging] = useState(false);
  const end = useRef<(() => void) | null>(null);
  // Leaving the page in the middle of a drag runs the pending `stop`, or the window listeners
  // would outlive the sheet.
  useEffect(() => () => end.current?.(), []);

  const onPointerDown = (event: PointerEvent) => {
    const box = sheet.current?.getBoundingClientRect();
    // A press on a control in the head is left to that control, and only the main button drags.
    if (!box || event.button !== 0 || (event.target as Element).closest(CONTROLS)) return;
    event.preventDefault();
    const from = { x: event.clientX, y: event.clientY };
    // The measured box already includes the transform, so the offset is taken off to find where
    // the sheet stands unmoved.
    const home = { left: box.left - offset.x, top: box.top - offset.y };
    const head = event.currentTarget.getBoundingClientRect().height;
    const kept = Math.min(KEPT, box.width);
    // `offset` is the one from the time of the press, so the whole way since then is added, not
    // step upon step. With a width of 400, a home at 100 and a window of 1000, x runs from -380 to
    // 780: the left edge stays between -280 and 880, and 120 pixels are in sight at either end.
    const move = ({ clientX, clientY }: globalThis.PointerEvent) =>
      setOffset({
        x: held(offset.x + clientX - from.x, kept - box.width - home.left, innerWidth - kept - home.left),
        y: held(offset.y + clientY - from.y, -home.top, innerHeight - head - home.top),
      });
    const stop = () => {
      window.removeEventListener('pointermove', move);
      window.removeEventListener('pointerup', stop);
      window.removeEventListener('pointercancel', stop);
      end.current = null;
      setDragging(false);
    };
    end.current = stop;
    window.addEventListener('pointermove', move);
    window.addEventListener('pointerup', stop);
    window.addEventListener('pointercancel', stop);
    setDragging(true);
  };
  // When `isOn` goes off, the transform goes but the offset is kept, so the sheet returns to its
  // place when it is on again.
  const isMoved = isOn && (offset.x !== 0 || offset.y !== 0);
  return {
    ...(isOn ? { onPointerDown } : {}),
    dragging,
    style: isMoved ? { transform: `translate(${offset.x}px, ${offset.y}px)` } : undefined,
  };
}

/**
 * `least` wins if the limits cross, as in a window lower than the head: its top edge then stays in
 * sight.
 */
function held(value: number, least: number, most: number): number {
  return Math.max(least, Math.min(value, most));
}
