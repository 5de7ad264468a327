// Colours as "#" with digits, and as sRGB parts from 0 to 1.

export type Triple = [number, number, number];

/** "#" and three, four, six or eight digits; `alpha` holds the last two of eight. */
export function readHex(hex: string): { colour: Triple; alpha: string } {
  const digits = hex.length < 6 ? hex.slice(1).replace(/./g, '$&$&') : hex.slice(1);
  const part = (at: number) => Number.parseInt(digits.slice(at, at + 2), 16) / 255;
  return { colour: [part(0), part(2), part(4)], alpha: digits.slice(6) };
}

export function hexOf(colour: Triple): string {
  const digits = colour.map((part) =>
    Math.round(part * 255)
      .toString(16)
      .padStart(2, '0'),
  );
  return `#${digits.join('')}`;
}
