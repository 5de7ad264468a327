// How wide the characters of a PDF's text are, as far as the fonts of this computer tell.
import type { Measure } from '#shared/asks/blackout/page-lines.ts';

export interface FontStyle {
  fontFamily?: string;
}

const FAMILY: Readonly<Record<string, string>> = {
  'sans-serif': 'Helvetica, Arial, sans-serif',
  serif: '"Times New Roman", Times, serif',
  monospace: '"Courier New", Courier, monospace',
};
const OTHER_FAMILY = 'Helvetica, Arial, sans-serif';

/** Undefined where nothing can be measured: characters are then taken to be of one width. */
export function measurer(styles: Readonly<Record<string, FontStyle>>): Measure | undefined {
  const context = document.createElement('canvas').getContext('2d');
  if (!context) return undefined;
  const known = new Map<string, number>();
  return (text, fontName) => {
    const family = (fontName && styles[fontName]?.fontFamily) || 'sans-serif';
    context.font = `100px ${FAMILY[family] ?? OTHER_FAMILY}`;
    return Array.from(text).flatMap((character) => {
      const name = `${family} ${character}`;
      const width = known.get(name) ?? context.measureText(character).width;
      known.set(name, width);
      // One for each unit: a character of two has all of its width in the first.
      return character.length === 1 ? [width] : [width, 0];
    });
  };
}
