// Keeps one point of a picture where it is on the screen while the picture grows or shrinks.
import type { Size } from '../use-room.ts';

/** The picture's place in what its stage scrolls. */
export interface PrintPlace extends Size {
  left: number;
  top: number;
}

export interface Scroll {
  left: number;
  top: number;
}

export interface ZoomAnchor {
  /** The point, as fractions of the picture. */
  across: number;
  down: number;
  /** Its distance from the stage's left and top edges. */
  x: number;
  y: number;
}

/** At zoom 1 the whole picture is in view, and a small one has its own size. */
export function printSize(natural: Size, room: Size, zoom: number): Size {
  const fit = Math.min(1, room.width / natural.width, room.height / natural.height);
  return { width: Math.round(natural.width * fit * zoom), height: Math.round(natural.height * fit * zoom) };
}

/** The point of the picture that is at the middle of the stage. */
export function middleAnchor(print: PrintPlace, scroll: Scroll, stage: Size): ZoomAnchor {
  const [x, y] = [stage.width / 2, stage.height / 2];
  return {
    across: (scroll.left + x - print.left) / print.width,
    down: (scroll.top + y - print.top) / print.height,
    x,
    y,
  };
}

/** Where the stage must be scrolled to for the point to lie where it lay. */
export function scrollFor(anchor: ZoomAnchor, print: PrintPlace): Scroll {
  return {
    left: print.left + within(anchor.across) * print.width - anchor.x,
    top: print.top + within(anchor.down) * print.height - anchor.y,
  };
}

function within(fraction: number): number {
  return Math.min(1, Math.max(0, fraction));
}
