/** Moves a chart over its sheet, or pulls it larger and smaller at one of its handles. */
import { countAsDrag } from '../core/hover/gesture-phase.ts';
import { onEscape } from '../core/input/on-escape.ts';
import { sizeOf } from './sheet-figure.ts';

export const HANDLES = ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w'] as const;
export type ChartHandle = (typeof HANDLES)[number];

/** `handle` is null for a move. `done` is told whether the chart stands or measures otherwise than before. */
export function dragChart(
  figure: HTMLElement,
  handle: ChartHandle | null,
  press: PointerEvent,
  moved: () => void,
  done: (hasChanged: boolean) => void,
): void {
  const start = { left: px(figure.style.left), top: px(figure.style.top), ...sizeOf(figure) };
  /** A page that is shown smaller has smaller pixels. */
  const scale = figure.getBoundingClientRect().width / figure.offsetWidth || 1;
  const end = new AbortController();
  const { signal } = end;
  let isUnderWay = false;
  countAsDrag(isDragged, cancelDrag);
  const show = (box: typeof start) => {
    for (const [name, length] of Object.entries(box)) figure.style.setProperty(name, `${Math.round(length)}px`);
    moved();
  };
  const stop = (hasChanged: boolean) => {
    end.abort();
    cancel = null;
    done(hasChanged);
  };
  addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      const [dx, dy] = [(clientX - press.clientX) / scale, (clientY - press.clientY) / scale];
      isUnderWay ||= Math.hypot(dx, dy) >= MOVES_FROM_PX;
      if (isUnderWay) cancel = giveUp;
      if (isUnderWay) show(handle ? resized(start, handle, dx, dy) : moveBy(start, dx, dy));
    },
    { signal, capture: true },
  );
  addEventListener('pointerup', () => stop(isUnderWay), { signal, capture: true });
  const giveUp = () => {
    if (isUnderWay) show(start);
    stop(false);
  };
  addEventListener('pointercancel', giveUp, { signal, capture: true });
  onEscape(signal, giveUp);
}

/** Puts back the chart that is being moved or resized. */
let cancel: (() => void) | null = null;
const isDragged = () => cancel !== null;
const cancelDrag = () => cancel?.();

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

const MOVES_FROM_PX = 3;
const LEAST_WIDTH = 180;
const LEAST_HEIGHT = 120;

function moveBy(box: Box, dx: number, dy: number): Box {
  return { ...box, left: Math.max(0, box.left + dx), top: Math.max(0, box.top + dy) };
}

/** The sides that the handle doesn't touch stay where they are. */
function resized(box: Box, handle: ChartHandle, dx: number, dy: number): Box {
  const right = box.left + box.width;
  const bottom = box.top + box.height;
  const next = { ...box };
  if (handle.includes('e')) next.width = Math.max(LEAST_WIDTH, box.width + dx);
  if (handle.includes('s')) next.height = Math.max(LEAST_HEIGHT, box.height + dy);
  if (handle.includes('w')) {
    next.left = Math.min(Math.max(0, box.left + dx), right - LEAST_WIDTH);
    next.width = right - next.left;
  }
  if (handle.includes('n')) {
    next.top = Math.min(Math.max(0, box.top + dy), bottom - LEAST_HEIGHT);
    next.height = bottom - next.top;
  }
  return next;
}

function px(length: string): number {
  return Number.parseFloat(length) || 0;
}
