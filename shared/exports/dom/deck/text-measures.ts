// Where the ink of a text lies, how large it is painted, and in which colour. Lengths are viewport pixels.
import { paintedColor } from '../painted-color.ts';

export interface InkRect {
  top: number;
  bottom: number;
  left: number;
  right: number;
  /** How many lines of text there are. */
  lines: number;
}

/** A line of text, from its highest letter to its lowest. */
export interface Line {
  top: number;
  bottom: number;
  left: number;
  right: number;
}

/** Six hexadecimal digits; nothing for what can't be seen. */
export function hexOf(cssColour: string): string | undefined {
  const [, red, green, blue, alpha = '1'] = RGB.exec(paintedColor(cssColour.trim())) ?? [];
  if (!blue || Number(alpha) <= 0.02) return undefined;
  return [red, green, blue]
    .map((part) =>
      Math.min(Math.max(Math.round(Number(part)), 0), 255)
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')
    .toUpperCase();
}

const NUMBER = String.raw`(\d*\.?\d+)`;
const RGB = new RegExp(
  String.raw`^rgba?\(\s*${NUMBER}[\s,]+${NUMBER}[\s,]+${NUMBER}\s*(?:[,/]\s*${NUMBER}\s*)?\)$`,
  'i',
);

/** From 0 to 1. */
export function alphaOf(cssColour: string): number {
  return Number(RGB.exec(paintedColor(cssColour.trim()))?.[4] ?? 1);
}

/** What the element's text and the things in its lines cover; null when that is nothing. */
export function inkRect(element: Element): InkRect | null {
  const range = document.createRange();
  range.selectNodeContents(element);
  const lines = linesOf([...range.getClientRects()]);
  return lines.length ? { ...unionOf(lines), lines: lines.length } : null;
}

/** A box belongs to the first line that reaches over its middle. */
export function linesOf(boxes: readonly DOMRectReadOnly[]): Line[] {
  const lines: Line[] = [];
  for (const { top, bottom, left, right, width, height } of boxes) {
    if (!width || !height) continue;
    const middle = (top + bottom) / 2;
    const line = lines.find((one) => middle >= one.top && middle <= one.bottom);
    if (line) Object.assign(line, unionOf([line, { top, bottom, left, right }]));
    else lines.push({ top, bottom, left, right });
  }
  return lines;
}

export function unionOf(boxes: readonly Line[]): Line {
  return {
    top: Math.min(...boxes.map(({ top }) => top)),
    bottom: Math.max(...boxes.map(({ bottom }) => bottom)),
    left: Math.min(...boxes.map(({ left }) => left)),
    right: Math.max(...boxes.map(({ right }) => right)),
  };
}

/** How much larger the element is painted than its styles say; 1 when that can't be told. */
export function paintScale(element: Element): number {
  let scale = (element as HTMLElement).currentCSSZoom ?? 1;
  for (let at: Element | null = element; at && at !== document.documentElement; at = at.parentElement) {
    const style = getComputedStyle(at);
    const own = Number.parseFloat(style.scale);
    if (own) scale *= Math.abs(own);
    const [, a, b] = /^matrix(?:3d)?\(([^,]+),([^,]+)/.exec(style.transform) ?? [];
    if (a) scale *= Math.hypot(Number(a), Number(b));
  }
  return scale > 0.05 && scale < 20 ? scale : 1;
}

/** From one baseline to the next, as styled. */
export function lineHeightOf(style: CSSStyleDeclaration): number {
  return Number.parseFloat(style.lineHeight) || (Number.parseFloat(style.fontSize) || 16) * 1.2;
}
