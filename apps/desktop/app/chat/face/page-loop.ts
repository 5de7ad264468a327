// One frame loop for all faces of the window. It sleeps while none of them moves: until the next beat that a face has
// named, or until something asks for a frame.

import type { SeenPoint } from './looking.ts';

export interface LiveFace {
  /** "frame" when it wants the next one too, else the frame time at which it next needs one. */
  tick(frameTime: number): 'frame' | number;
  wantsPointer(): boolean;
  resume(): void;
}

const faces = new Set<LiveFace>();
const page = { isWired: false, pointer: null as SeenPoint | null, layout: 0 };
let frame = 0;
let alarm: ReturnType<typeof setTimeout> | undefined;

export function joinPage(face: LiveFace): void {
  faces.add(face);
  askForFrame();
}

export function leavePage(face: LiveFace): void {
  faces.delete(face);
  if (faces.size) return;
  cancelAnimationFrame(frame);
  clearTimeout(alarm);
  frame = 0;
}

export function askForFrame(): void {
  if (!faces.size) return;
  clearTimeout(alarm);
  frame ||= requestAnimationFrame(drawFaces);
}

/** Where the pointer was last seen. */
export function lastPointer(): SeenPoint | null {
  return page.pointer;
}

/** Another number after each scroll and resize: what stood somewhere may stand elsewhere now. */
export function layoutCount(): number {
  return page.layout;
}

/** Installs the listeners of the window, once. */
export function wirePage(): void {
  if (page.isWired) return;
  page.isWired = true;
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState !== 'visible') return;
    for (const face of faces) face.resume();
    askForFrame();
  });
  const seePointer = ({ clientX, clientY }: MouseEvent) => {
    page.pointer = { x: clientX, y: clientY, at: performance.now() };
    if ([...faces].some((face) => face.wantsPointer())) askForFrame();
  };
  window.addEventListener('pointermove', seePointer, { passive: true });
  // While something is dragged, the pointer itself is silent.
  window.addEventListener('dragover', seePointer, { passive: true });
  const moved = () => {
    page.layout += 1;
  };
  window.addEventListener('scroll', moved, { passive: true, capture: true });
  window.addEventListener('resize', moved, { passive: true });
}

function drawFaces(frameTime: number): void {
  frame = 0;
  let next = Number.POSITIVE_INFINITY;
  for (const face of faces) {
    const wish = face.tick(frameTime);
    next = Math.min(next, wish === 'frame' ? frameTime : wish);
  }
  if (next <= frameTime) askForFrame();
  else if (next < Number.POSITIVE_INFINITY && !frame) {
    clearTimeout(alarm);
    alarm = setTimeout(askForFrame, next - frameTime);
  }
}
