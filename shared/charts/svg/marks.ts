// What every chart is drawn with: colours, texts, and the head of the drawing.
import { escapeHtml } from '../../text/escape-html.ts';

export const BLUE = '#1a73e8';
/** Words and lines are in the ink of the page, so that they can be read on dark ones, too. */
export const LABEL = 'color-mix(in srgb,currentColor 88%,transparent)';
export const VALUE = 'color-mix(in srgb,currentColor 74%,transparent)';
export const GRID = 'color-mix(in srgb,currentColor 12%,transparent)';
export const QUIET = 'color-mix(in srgb,currentColor 48%,transparent)';

/** Colours that colour-blind people tell apart, too. */
export const PALETTE = [
  BLUE,
  '#e69f00',
  '#00875a',
  '#d55e00',
  '#6db5e8',
  '#b5529c',
  '#8a7a00',
  '#5f6368',
] as const;

export function colorAt(index: number): string {
  return PALETTE[index % PALETTE.length]!;
}

/** `name` is read aloud in place of the drawing. In an Arabic page, texts would lie on the other side of their places. */
export function svgHead(width: number, height: number, name: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="100%" height="100%" direction="ltr" role="img" aria-label="${escapeHtml(name)}">`;
}

export interface TextLook {
  size?: number;
  fill?: string;
  anchor?: 'start' | 'middle' | 'end';
  weight?: number;
}

export function svgText(
  x: number | string,
  y: number | string,
  text: string,
  { size = 11, fill = LABEL, anchor = 'start', weight }: TextLook = {},
): string {
  const more = `${anchor === 'start' ? '' : ` text-anchor="${anchor}"`}${weight ? ` font-weight="${weight}"` : ''}`;
  return `<text x="${x}" y="${y}"${more} font-size="${size}" fill="${fill}">${escapeHtml(text)}</text>`;
}

/** Shown while the mouse rests on a shape. */
export function svgTitle(label: string, value: string): string {
  return `<title>${escapeHtml(`${label}: ${value}`)}</title>`;
}

export function oneDecimal(number: number): string {
  return String(Math.round(number * 10) / 10);
}
