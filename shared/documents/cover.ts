// The cover of a document: a wide band above its first text, painted or with a picture. How a picture lies in the band is
// written as three numbers, its place in percent and its zoom: "50 50 100".
import { DOC_COVERS, type DocCover } from '../page/format/document-values.ts';

export interface DocCoverFrame {
  x: number;
  y: number;
  zoom: number;
}

export const DEFAULT_DOC_COVER_FRAME: Readonly<DocCoverFrame> = { x: 50, y: 50, zoom: 100 };
export const DOC_COVER_ZOOM_MIN = 100;
export const DOC_COVER_ZOOM_MAX = 300;

/** Anything but three numbers is the middle of the picture. */
export function parseDocCoverFrame(value: unknown): DocCoverFrame {
  const numbers = typeof value === 'string' ? FRAME.exec(value.trim()) : null;
  if (!numbers) return { ...DEFAULT_DOC_COVER_FRAME };
  const [x, y, zoom] = numbers.slice(1).map(Number) as [number, number, number];
  return {
    x: clamp(x, 0, 100),
    y: clamp(y, 0, 100),
    zoom: clamp(zoom, DOC_COVER_ZOOM_MIN, DOC_COVER_ZOOM_MAX),
  };
}

export function docCoverFrameText({ x, y, zoom }: DocCoverFrame): string {
  return [x, y, zoom].map((number) => Number(number.toFixed(2))).join(' ');
}

/** A painted cover to begin with. */
export function pickStarterDocCover(): DocCover {
  return DOC_COVERS[Math.floor(Math.random() * DOC_COVERS.length)]!;
}

const FRAME = /^(-?\d+(?:\.\d+)?)\s+(-?\d+(?:\.\d+)?)\s+(\d+(?:\.\d+)?)$/;

function clamp(number: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, number));
}
