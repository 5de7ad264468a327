// The widths that a PDF gives the characters of its own fonts. The fonts of this computer come near, but a bar that is a
// digit too far to the right hides nothing.
import type { PDFPageProxy } from 'pdfjs-dist';
import type { Measure } from '#shared/asks/blackout/page-lines.ts';

/** For each font its characters, in thousandths of the font's size. */
export type FontWidths = ReadonlyMap<string, ReadonlyMap<string, number>>;

interface Glyph {
  unicode: string;
  width: number;
}

export async function fontWidths(page: PDFPageProxy): Promise<FontWidths> {
  const { OPS } = await import('pdfjs-dist');
  const { fnArray, argsArray } = await page.getOperatorList();
  const fonts = new Map<string, Map<string, number>>();
  let font = new Map<string, number>();
  for (const [at, drawn] of fnArray.entries()) {
    if (drawn === OPS.setFont) {
      const [name] = argsArray[at] as [string];
      font = fonts.get(name) ?? new Map();
      fonts.set(name, font);
    } else if (drawn === OPS.showText) {
      for (const glyph of argsArray[at][0] as (Glyph | number | null)[]) {
        if (glyph && typeof glyph === 'object') font.set(glyph.unicode.normalize('NFKC'), glyph.width);
      }
    }
  }
  return fonts;
}

/** `otherwise` measures what the page's fonts don't tell. */
export function exactMeasurer(fonts: FontWidths, otherwise: Measure | undefined): Measure {
  return (text, fontName, length) => {
    const guessed = otherwise?.(text, fontName);
    const known = fonts.get(fontName ?? '');
    if (!known) return guessed;
    const widths = text.split('').map((character, at) => known.get(character) ?? (guessed?.[at] ?? 50) * 10);
    return withSpacing(text, widths, length === undefined ? undefined : length * 1000);
  };
}

/** Lines are filled by wider spaces, and titles by room between all letters: neither is in the font. */
function withSpacing(text: string, widths: number[], length: number | undefined): number[] {
  if (length === undefined) return widths;
  const spaces = widths.filter((_, at) => text[at] === ' ');
  const letters = sumOf(widths) - sumOf(spaces);
  const space = (length - letters) / spaces.length;
  const usual = sumOf(spaces) / spaces.length;
  if (spaces.length > 0 && space > usual / 2 && space < usual * 3) {
    return widths.map((width, at) => (text[at] === ' ' ? space : width));
  }
  const more = (length - sumOf(widths)) / widths.length;
  return more > 0 ? widths.map((width) => width + more) : widths;
}

function sumOf(numbers: readonly number[]): number {
  return numbers.reduce((sum, number) => sum + number, 0);
}
