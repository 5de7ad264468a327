// Pages that are kept lying on their side have their text turned in the file. Here it is set upright to be read, and
// what is found is turned back to its place.
import type { PdfBox, PdfTextItem } from '#shared/asks/blackout/page-lines.ts';

/** How far the page is turned clockwise to be shown: 0, 90, 180 or 270 degrees. */
export type Turn = number;

export function turnUpright(item: PdfTextItem, turn: Turn): PdfTextItem {
  if (turn % 360 === 0 || item.transform?.length !== 6) return item;
  const [a, b, c, d, e, f] = item.transform as [number, number, number, number, number, number];
  return { ...item, transform: [...turned(a, b, turn), ...turned(c, d, turn), ...turned(e, f, turn)] };
}

export function turnBack(box: PdfBox, turn: Turn): PdfBox {
  if (turn % 360 === 0) return box;
  const [x0, y0] = turned(box.x0, box.y0, 360 - turn);
  const [x1, y1] = turned(box.x1, box.y1, 360 - turn);
  return { x0: Math.min(x0, x1), y0: Math.min(y0, y1), x1: Math.max(x0, x1), y1: Math.max(y0, y1) };
}

function turned(x: number, y: number, turn: Turn): [x: number, y: number] {
  switch (((turn % 360) + 360) % 360) {
    case 90:
      return [y, -x];
    case 180:
      return [-x, -y];
    case 270:
      return [-y, x];
    default:
      return [x, y];
  }
}
