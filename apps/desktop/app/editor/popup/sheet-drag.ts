// Drags a bottom sheet away with a finger. The sheet follows the finger down; let go far enough or fast enough, it
// leaves, otherwise it springs back.
import { type PointerEvent, type RefObject, useRef } from 'react';

export interface SheetDrag {
  onPointerDown(event: PointerEvent): void;
  onPointerMove(event: PointerEvent): void;
  onPointerUp(event: PointerEvent): void;
  onPointerCancel(event: PointerEvent): void;
}

/** How far the sheet goes with a finger: all the way down, and hardly at all upwards. */
export function sheetFollow(travel: number): number {
  return travel >= 0 ? travel : travel / 8;
}

/** What becomes of a sheet that is let go. `speed` is in pixels per millisecond, downwards. */
export function sheetRelease(travel: number, speed: number, height: number): 'close' | 'stay' {
  if (travel <= 0 || speed < -0.2) return 'stay';
  return travel > height * 0.35 || (speed > 0.5 && travel > 24) ? 'close' : 'stay';
}

const CONTROLS = 'button, textarea, input, select, a';
const LEAVES_MS = 200;

export function useSheetDrag(
  sheet: RefObject<HTMLElement | null>,
  isOn: boolean,
  onDismiss: () => void,
): SheetDrag {
  const drag = useRef<Drag | null>(null);
  const end = ({ pointerId }: PointerEvent) => {
    const ended = drag.current;
    const el = sheet.current;
    if (ended?.pointerId !== pointerId || !el) return;
    drag.current = null;
    el.removeAttribute('data-dragging');
    if (sheetRelease(ended.lastY - ended.startY, ended.speed, el.offsetHeight) === 'close') {
      el.style.transition = `transform ${LEAVES_MS}ms cubic-bezier(0.2, 0.75, 0.15, 1)`;
      el.style.transform = 'translateY(110%)';
      setTimeout(onDismiss, LEAVES_MS - 10);
    } else {
      el.setAttribute('data-springback', '');
      el.style.transform = '';
    }
  };

  return {
    onPointerDown({ target, pointerId, clientY, timeStamp }) {
      const el = sheet.current;
      if (!isOn || !el || (target as Element).closest(CONTROLS)) return;
      drag.current = { pointerId, startY: clientY, lastY: clientY, lastAt: timeStamp, speed: 0 };
      el.removeAttribute('data-springback');
      el.setAttribute('data-dragging', '');
      try {
        el.setPointerCapture(pointerId);
      } catch {
        // The finger is followed all the same while it stays on the sheet.
      }
    },
    onPointerMove({ pointerId, clientY, timeStamp }) {
      const now = drag.current;
      if (now?.pointerId !== pointerId || !sheet.current) return;
      now.speed = (clientY - now.lastY) / Math.max(1, timeStamp - now.lastAt);
      now.lastY = clientY;
      now.lastAt = timeStamp;
      sheet.current.style.transform = `translateY(${sheetFollow(clientY - now.startY)}px)`;
    },
    onPointerUp: end,
    onPointerCancel: end,
  };
}

interface Drag {
  pointerId: number;
  startY: number;
  lastY: number;
  lastAt: number;
  speed: number;
}
