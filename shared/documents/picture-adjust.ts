// How a picture is shown lighter, paler or in other colours, without changing its file. A picture says it in one
// attribute, of which the inline filter and opacity follow:
//
//   <img data-lx-adjust="o:80;b:10;r:sepia" style="filter: brightness(1.1) sepia(.85); opacity: 0.8">

export const ADJUST_ATTR = 'data-lx-adjust';

export const RECOLOURS = ['none', 'grayscale', 'sepia', 'light', 'dark'] as const;
export type Recolour = (typeof RECOLOURS)[number];

export interface PictureAdjustment {
  /** Opacity in percent. */
  o: number;
  /** Changes of brightness and contrast in percent, from -100 to 100. */
  b: number;
  c: number;
  r: Recolour;
}

export const AS_IT_IS: Readonly<PictureAdjustment> = { o: 100, b: 0, c: 0, r: 'none' };

const LEAST = { o: 0, b: -100, c: -100 } as const;

/** What can't be read is left as it is by default. */
export function parseAdjust(text: string | null | undefined): PictureAdjustment {
  const read = { ...AS_IT_IS };
  for (const pair of (text ?? '').split(';')) {
    const cut = pair.indexOf(':');
    const key = pair.slice(0, Math.max(0, cut)).trim();
    const value = pair.slice(cut + 1).trim();
    if (key === 'r') read.r = RECOLOURS.find((name) => name === value) ?? read.r;
    else if (key === 'o' || key === 'b' || key === 'c') {
      const number = value ? Number(value) : Number.NaN;
      if (Number.isFinite(number)) read[key] = Math.min(100, Math.max(LEAST[key], number));
    }
  }
  return read;
}

/** Empty for a picture that is shown as it is. */
export function adjustAttr(adjustment: PictureAdjustment): string {
  return (['o', 'b', 'c', 'r'] as const)
    .filter((key) => adjustment[key] !== AS_IT_IS[key])
    .map((key) => `${key}:${adjustment[key]}`)
    .join(';');
}

export function adjustFilter({ b, c, r }: PictureAdjustment): string {
  const parts = [b && `brightness(${(100 + b) / 100})`, c && `contrast(${(100 + c) / 100})`, FILTERS[r]];
  return parts.filter(Boolean).join(' ');
}

const FILTERS: Readonly<Record<Recolour, string>> = {
  none: '',
  grayscale: 'grayscale(1)',
  sepia: 'sepia(.85)',
  light: 'brightness(1.35) saturate(.6)',
  dark: 'brightness(.6) saturate(.8)',
};
