// A text as a QR code, drawn in squares.
import { encode } from 'uqr';
import { escapeHtml } from '../text/escape-html.ts';

export type QrCorrection = 'L' | 'M' | 'Q' | 'H';

export interface QrDrawing {
  /** How many squares a side has, with the quiet zone. */
  side: number;
  /** The dark squares, as the path of an SVG. */
  path: string;
}

/** On a QR code that stands in a page as a block of its own. */
export const QR_BLOCK_MARKER = 'data-lx-qr';

/** Without this much white around it, in squares, a camera doesn't find the code. */
export const QUIET_ZONE = 4;

/** Throws for a text that is too long for any code. */
export function qrDrawing(text: string, ecc: QrCorrection = 'M'): QrDrawing {
  const bytes = [...new TextEncoder().encode(text)];
  const { size, data } = encode(bytes, { ecc, border: 0 });
  const path = data
    .flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x + QUIET_ZONE} ${y + QUIET_ZONE}h1v1h-1z` : '')))
    .join('');
  return { side: size + 2 * QUIET_ZONE, path };
}

export function qrSvgString(text: string, size: number): string {
  const { side, path } = qrDrawing(text);
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${side} ${side}" width="${size}" height="${size}" role="img"` +
    ` aria-label="QR code linking to ${escapeHtml(text)}" shape-rendering="crispEdges">` +
    `<rect width="${side}" height="${side}" fill="#ffffff"/><path d="${path}" fill="#0f172a"/></svg>`
  );
}
