// The colours that a document can wear: a few themes, and any of the person's own, which is derived from two colours so
// that its words stay readable. A theme is known by its id alone: "sand", or "custom-fff8f0-7a2e12".
import { relativeLuminance } from '../exports/colors.ts';
import { hexOf, readHex } from '../page/hex-colour.ts';

export interface DocTheme {
  id: string;
  paper: string;
  /** What lies around the page, and the pattern on it. */
  mat: string;
  dots: string;
  ink: string;
  muted: string;
  heading: string;
  link: string;
  rule: string;
  /** Tinted fills. */
  soft: string;
  dark: boolean;
}

/** On the document's root, and on the style that holds the theme. */
export const DOC_THEME_ATTR = 'data-lx-doc-theme';

/** The colour of the page, and the one from which that of the text is made. */
const NAMED: Readonly<Record<string, readonly [paper: string, text: string]>> = {
  sand: ['#fbf6ec', '#7a4a1e'],
  sage: ['#f3f7f1', '#2f5d3f'],
  sky: ['#f2f7fc', '#1d4f86'],
  rose: ['#fdf4f3', '#962d47'],
  lilac: ['#f7f4fc', '#573a94'],
  slate: ['#20262e', '#a9cdf5'],
  night: ['#17191a', '#ecc98a'],
};

/** Worked out anew each time: a page that opens needs one at most. */
export function docThemes(): DocTheme[] {
  return Object.entries(NAMED).map(([id, colors]) => themeOf(id, ...colors));
}

export function docThemeById(id: string | null): DocTheme | null {
  return id !== null && Object.hasOwn(NAMED, id) ? themeOf(id, ...NAMED[id]!) : customDocTheme(id);
}

/** Both colours are "#" and six digits. */
export function customDocThemeId(background: string, text: string): string {
  return `custom-${background.slice(1)}-${text.slice(1)}`.toLowerCase();
}

export function customDocThemeColors(id: string | null): { background: string; text: string } | null {
  const [, background, text] = /^custom-([\da-f]{6})-([\da-f]{6})$/.exec(id ?? '') ?? [];
  return background ? { background: `#${background}`, text: `#${text}` } : null;
}

export function customDocTheme(id: string | null): DocTheme | null {
  const colors = customDocThemeColors(id);
  return colors && themeOf(id!, colors.background, colors.text);
}

export function docThemeCss({ id, dark, ...colors }: DocTheme): string {
  const root = `[data-lx-doc][${DOC_THEME_ATTR}="${id}"]`;
  const properties = Object.entries(colors).map(([name, color]) => `  --lx-doc-${name}: ${color};\n`);
  return `${root} {\n${properties.join('')}}\n${root} > [data-lx-doc-tab] { color-scheme: ${dark ? 'dark' : 'light'}; }`;
}

/** From 1 to 21, as the accessibility guidelines count it. */
export function contrastRatio(one: string, other: string): number {
  const [a, b] = [relativeLuminance(one) + 0.05, relativeLuminance(other) + 0.05];
  return Math.max(a, b) / Math.min(a, b);
}

function themeOf(id: string, paper: string, text: string): DocTheme {
  const dark = relativeLuminance(paper) < 0.18;
  const base = dark ? '#f4f4f2' : '#16161a';
  /** The first mix that is readable enough; the base colour when none is. */
  const readable = (from: string, least: number, tenths: number[]) =>
    tenths.map((tenth) => mix(from, base, tenth / 10)).find((color) => contrastRatio(color, paper) >= least) ??
    base;
  const heading = readable(text, 4.5, [0, 1, 2, 3, 4, 5, 6, 7, 8, 9]);
  const ink = readable(heading, 7, [5.5, 6, 7, 8, 9]);
  return {
    id,
    paper,
    mat: dark ? mix(paper, '#000000', 0.35) : mix(paper, '#5a5a50', 0.08),
    dots: dark ? 'rgba(255,255,255,.06)' : 'rgba(0,0,0,.08)',
    ink,
    muted: quieter(ink, paper),
    heading,
    link: heading,
    rule: mix(heading, paper, 0.8),
    soft: mix(heading, paper, 0.91),
    dark,
  };
}

/** As quiet as it can be and still be read. */
function quieter(ink: string, paper: string): string {
  for (let way = 0.38; way > 0; way -= 0.04) {
    const color = mix(ink, paper, way);
    if (contrastRatio(color, paper) >= 4.5) return color;
  }
  return ink;
}

function mix(from: string, to: string, way: number): string {
  const [a, b] = [readHex(from).colour, readHex(to).colour];
  const part = (at: 0 | 1 | 2) => a[at] + (b[at] - a[at]) * way;
  return hexOf([part(0), part(1), part(2)]);
}
